/*
 * Checks the small building blocks of the kit by what they put into the page: class names, text,
 * inline styles and focus. The cases lean towards values that are easily lost, such as a count,
 * seed or Buchholz of 0, and towards props that cancel each other. Most of them render through
 * firstOf and look only at the element it returns.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { Button } from './controls/Button';
import { Tabs } from './controls/Tabs';
import { SelectField } from './fields/SelectField';
import { TextField } from './fields/TextField';
import { Badge } from './layout/Badge';
import { Card } from './layout/Card';
import { MatchCard } from './matches/MatchCard';
import { StandingsHeader } from './matches/StandingsHeader';
import { StandingsRow } from './matches/StandingsRow';
import { Avatar } from './people/Avatar';
import { TeamChip } from './people/TeamChip';

/**
 * Each call renders into a container of its own, so a test may call it repeatedly and compare the
 * results without one finding the elements of another.
 */
const firstOf = (node: React.ReactNode) => render(node).container.firstElementChild as HTMLElement;

test('a component brings its sheet once', () => {
  render(
    <>
      <Button>One</Button>
      <Button>Two</Button>
    </>,
  );
  // Two buttons ask for the sheet, yet one style element with this id may exist; without that
  // check every further button would add a copy.
  expect(document.querySelectorAll('#bx-btn-style')).toHaveLength(1);
});

test.each([
  [<Button key="">A</Button>, 'bx-btn bx-btn--primary'],
  [
    <Button key="" size="sm" variant="ghost" block className="mine" />,
    'bx-btn bx-btn--ghost bx-btn--sm bx-btn--block mine',
  ],
  [<Badge key="" tone="live" solid dot pulse />, 'bx-badge bx-badge--live bx-badge--solid'],
  [<Card key="" raised accentEdge />, 'bx-card bx-card--raised bx-card--accent-edge'],
  [<TeamChip key="" name="Ana" result="loss" />, 'bx-team bx-team--lost'],
])('classes name the block, then what applies (%#)', (node, classes) => {
  // The whole string is compared, so order and surplus names count. The plain button still names
  // its default variant, while dot and pulse leave no class on the badge itself.
  expect(firstOf(node).className).toBe(classes);
});

test('a pulse without a dot shows nothing', () => {
  expect(firstOf(<Badge pulse>Live</Badge>).innerHTML).toBe('Live');
});

test('a card has a head only for a title or an action', () => {
  expect(firstOf(<Card padded={false}>rows</Card>).innerHTML).toBe('rows');
  const titled = firstOf(<Card title="Round 1" />);
  expect(titled.querySelector('h3')?.textContent).toBe('Round 1');
  // The title belongs in the heading; passed on to the element as an attribute it would also pop
  // up as a tooltip.
  expect(titled.title).toBe('');
});

test('a panel that can be clicked answers the keyboard, but leaves a button inside its own keys', () => {
  const open = vi.fn();
  render(
    <Card interactive onClick={open} aria-label="Open">
      <button type="button">Inner</button>
    </Card>,
  );
  // The event bubbles from the inner button up to the card, whose key handler has to tell by the
  // target that it was not meant.
  fireEvent.keyDown(screen.getByText('Inner'), { key: 'Enter' });
  expect(open).not.toHaveBeenCalled();
  fireEvent.keyDown(screen.getByRole('button', { name: 'Open' }), { key: 'Enter' });
  expect(open).toHaveBeenCalledOnce();
});

test('an avatar takes any size and shows two initials', () => {
  const avatar = firstOf(<Avatar name="  ana   maria lopez" size={33} />);
  // The first two words count, not the first and the last, and surplus spaces make no empty word.
  // The letters stay lower case in the text.
  expect(avatar.textContent).toBe('am');
  // The font follows the size: 33 × 0.38 = 12.54.
  expect([avatar.style.width, avatar.style.fontSize]).toEqual(['33px', '12.54px']);
});

test('a tab strip tells the id, for the chosen tab too', () => {
  const choose = vi.fn();
  render(<Tabs items={['Info', { id: 'ko', label: 'Knockout', count: 0 }]} value="ko" onChange={choose} />);
  const knockout = screen.getByRole('tab', { selected: true });
  expect(knockout.textContent).toBe('Knockout 0');
  fireEvent.click(knockout);
  // The tab was chosen already, and its click is reported all the same, with the id and not the
  // label.
  expect(choose).toHaveBeenCalledWith('ko');
  fireEvent.keyDown(knockout, { key: 'ArrowLeft' });
  // A plain string serves as an item too. It has no count, so nothing follows the space, whereas a
  // count of 0 is written out above.
  expect(document.activeElement?.textContent).toBe('Info ');
});

test('labels lead to their fields, and an error takes the place of the hint', () => {
  render(
    <>
      <TextField label="Player   name" hint="As on the badge" error="Missing" />
      <SelectField label="Format" options={['Swiss']}>
        <option>Round robin</option>
      </SelectField>
    </>,
  );
  const name = screen.getByLabelText(/Player/);
  // The id is made from the label, with the run of three spaces turned into a single hyphen.
  expect(name.id).toBe('bx-player-name');
  expect(screen.getByRole('alert').textContent).toBe('Missing');
  expect(screen.getByText('Missing').id).toBe(name.getAttribute('aria-describedby'));
  expect(screen.queryByText('As on the badge')).toBeNull();
  // Where both are given, the children win over the options: Swiss does not appear.
  expect(screen.getByLabelText('Format').textContent).toBe('Round robin');
});

test('a team chip with seed 0 shows it, and a tag alone needs no dot', () => {
  // Read from left to right: the avatar's initial A, the name Ana, the tag ES and the seed #0.
  expect(firstOf(<TeamChip name="Ana" seed={0} tag="ES" />).textContent).toBe('AAnaES#0');
  expect(firstOf(<TeamChip name="Ana" seed={0} showSeed={false} tag="ES" sub="3 beys" />).textContent).toBe(
    'AAnaES · 3 beys',
  );
});

// won and lost are separate lists because they do not mirror each other: a tie dims both teams and
// marks neither, and a winner named before the final dims nobody. "as const" keeps each status a
// literal type, as the spread into MatchCard needs it.
test.each([
  { match: { status: 'upcoming' }, shows: '–– Upcoming', won: [], lost: [], because: 'nothing was played' },
  {
    match: { status: 'upcoming', winner: 'A' },
    shows: '–– Upcoming',
    won: ['A'],
    lost: [],
    because: 'only a final dims',
  },
  {
    match: { status: 'final', scoreA: 3, scoreB: 1 },
    shows: '31 Final',
    won: ['A'],
    lost: ['B'],
    because: 'the scores tell',
  },
  {
    match: { status: 'final', scoreA: 2, scoreB: 2 },
    shows: '22 Final',
    won: [],
    lost: ['A', 'B'],
    because: 'a tie has no winner',
  },
  { match: { status: 'live', scoreA: 2, scoreB: 1 }, shows: '21 Live', won: [], lost: [], because: 'a lead is no win' },
] as const)('$match marks $won as winner: $because', ({ match, shows, won, lost }) => {
  const card = firstOf(<MatchCard teamA={{ name: 'A' }} teamB={{ name: 'B' }} {...match} />);
  const texts = (selector: string) => [...card.querySelectorAll(selector)].map((element) => element.textContent);
  // Both scores are joined without a gap before the badge, so 3 against 1 reads "31 Final"; a
  // score not given shows as a dash.
  expect(`${texts('.bx-match__score').join('')} ${texts('.bx-badge').join('')}`).toBe(shows);
  expect(texts('.bx-match__row--win .bx-team__name')).toEqual(won);
  expect(texts('.bx-team--lost .bx-team__name')).toEqual(lost);
});

test('header and rows share their columns, with and without Buchholz', () => {
  const columns = (node: React.ReactNode) => firstOf(node).style.getPropertyValue('--bx-stand-cols');
  const row = { rank: 4, name: 'Ana', points: 3 };
  // The header has the Buchholz column unless told otherwise, a row only when it gets a value, and
  // 0 has to count as one.
  expect(columns(<StandingsHeader />)).toBe(columns(<StandingsRow {...row} buchholz={0} />));
  expect(columns(<StandingsHeader buchholz={false} />)).toBe(columns(<StandingsRow {...row} />));
  // Rank 4, initial A, Ana, then wins, losses and draws as 5–2–0, and 3 points.
  expect(firstOf(<StandingsRow {...row} wins={5} losses={2} draws={0} />).textContent).toBe('4AAna5–2–03');
});
