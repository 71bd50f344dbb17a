/** For tests that ask the database for "today": it is a day in June, far from midnight and from New Year. */
const RealDate = Date;
const away = RealDate.UTC(2026, 5, 15, 12) - RealDate.now();

globalThis.Date = class extends RealDate {
  static override now = () => RealDate.now() + away;
  constructor(...given: []) {
    super(...(given.length > 0 ? given : ([RealDate.now() + away] as unknown as [])));
  }
} as DateConstructor;
