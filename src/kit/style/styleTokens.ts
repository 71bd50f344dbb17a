/*
 * Builds style objects out of one another: a base such as mutedTextStyle, capsLabelStyle or
 * pillStyle is spread first, and the keys after it add to it or replace its values. A change to a
 * base therefore reaches everything derived from it, sometimes several steps down. The tokens stay
 * var() strings that the browser resolves, so these objects needn't change with the theme. They
 * are shared by whoever imports them, so spread them into a new object instead of altering them.
 * Where a style or colour depends on a value, a function makes it.
 */
import type { CSSProperties } from 'react';

/*
 * Inline styles that many screens spread into their elements, made of the page's tokens only.
 */

/* Colours for styles that are reckoned in code. The second one counts where the page sheet is missing. */
export const WIN_COLOR = 'var(--win, #2FBF71)';
export const ACCENT_COLOR = 'var(--accent-text, #F5B524)';
export const BLADE_COLOR = 'var(--blade, #E5392B)';
export const DRAW_COLOR = 'var(--draw, #F5B524)';

/** Places 1, 2 and 3. */
export const PODIUM_COLORS = ['var(--accent)', 'var(--steel)', 'var(--blade)'] as const;

/**
 * Place 1 reads index 0. Place 4 and place 0 find nothing in the list and get the neutral line
 * colour.
 */
export const placeLineColor = (place: number) => PODIUM_COLORS[place - 1] ?? 'var(--line)';
/**
 * First place has a text colour of its own in place of the podium's --accent; 2 and 3 share the
 * podium colours, and the rest get --text-2.
 */
export const placeTextColor = (place: number) =>
  place === 1 ? 'var(--accent-text)' : (PODIUM_COLORS[place - 1] ?? 'var(--text-2)');

/** The results in a player's match history. */
export const RESULT_CHIPS = {
  win: { chip: 'W', label: 'Win', color: 'var(--win, #35C46F)', fill: 'rgba(53, 196, 111, .13)' },
  loss: { chip: 'L', label: 'Loss', color: '#E5484D', fill: 'rgba(229, 72, 77, .12)' },
  draw: { chip: 'D', label: 'Draw', color: 'var(--text-quiet)', fill: 'var(--surface-raised)' },
} as const;

/* ---- Text ---- */

/** Scores, codes and everything that stands in columns. */
export const monoDigitsStyle: CSSProperties = { fontFamily: 'var(--font-mono)', fontVariantNumeric: 'tabular-nums' };

/**
 * The zero margin removes a paragraph's default one, and the styles spread from this inherit that.
 */
export const mutedTextStyle: CSSProperties = { margin: 0, color: 'var(--text-quiet)', fontSize: 'var(--text-xs)' };
export const errorTextStyle: CSSProperties = { ...mutedTextStyle, color: 'var(--loss-300)', fontWeight: 600 };
/**
 * Made from the error style for its weight of 600, so a change of weight there shows here and in
 * positiveTextStyle too.
 */
export const warningTextStyle: CSSProperties = { ...errorTextStyle, color: 'var(--draw)' };
export const positiveTextStyle: CSSProperties = { ...errorTextStyle, color: 'var(--win)' };

export const hintTextStyle: CSSProperties = { ...mutedTextStyle, lineHeight: 1.5 };
/**
 * Sets no margin, unlike hintTextStyle, so the element or the caller keeps control of it.
 */
export const inlineHintStyle: CSSProperties = {
  color: 'var(--text-quiet)',
  fontSize: 'var(--text-xs)',
  lineHeight: 1.45,
};
export const panelHintStyle: CSSProperties = { ...inlineHintStyle, margin: 'var(--space-1) 0 0' };
/**
 * marginTop must come after the spread: the base sets the shorthand margin: 0, which would wipe
 * out a marginTop written before it.
 */
export const panelNoteStyle: CSSProperties = { ...mutedTextStyle, marginTop: 'var(--space-2)' };
export const panelErrorStyle: CSSProperties = { ...panelNoteStyle, color: 'var(--blade-300)', lineHeight: 1.5 };
export const smallNoteStyle: CSSProperties = {
  color: 'var(--text-quiet)',
  fontSize: 'var(--text-xs)',
  lineHeight: 1.4,
};
export const rightNoteStyle: CSSProperties = { ...smallNoteStyle, textAlign: 'right' };

/** A square that a picture or initials fill. */
export const tileStyle = (size: number): CSSProperties => ({
  display: 'inline-flex',
  flex: 'none',
  alignItems: 'center',
  justifyContent: 'center',
  width: size,
  height: size,
  overflow: 'hidden',
});

/* ---- Labels and headings ---- */

export const capsLabelStyle: CSSProperties = {
  color: 'var(--text-quiet)',
  fontSize: 'var(--text-2xs)',
  letterSpacing: 'var(--tracking-wide)',
  textTransform: 'uppercase',
};
/**
 * The same object under a second name, not a copy: whatever changes one changes both.
 */
export const listLabelStyle = capsLabelStyle;

/**
 * Replaces the base's letter spacing with the wider one, which subheadStyle and
 * knockoutHeadingStyle take over.
 */
export const sectionLabelStyle: CSSProperties = {
  ...capsLabelStyle,
  fontFamily: 'var(--font-display)',
  fontWeight: 600,
  letterSpacing: 'var(--tracking-wider)',
};
export const subheadStyle: CSSProperties = { ...sectionLabelStyle, margin: 0, fontSize: 'var(--text-xs)' };
export const knockoutHeadingStyle: CSSProperties = {
  ...sectionLabelStyle,
  marginBottom: 'var(--space-2)',
  fontSize: 'var(--text-sm)',
};
/**
 * display: block lets the bottom margin work on a span or label, where an inline box would ignore
 * it.
 */
export const blockLabelStyle: CSSProperties = {
  ...capsLabelStyle,
  display: 'block',
  marginBottom: 6,
  fontFamily: 'var(--font-display)',
  fontWeight: 700,
};
export const optionLabelStyle: CSSProperties = { ...capsLabelStyle, fontSize: 'var(--text-xs)', fontWeight: 700 };

/* ---- Tables ---- */

export const tableCellStyle: CSSProperties = {
  padding: '7px 8px',
  borderBottom: '1px solid var(--line)',
  fontSize: 'var(--text-sm)',
};
/**
 * Repeats the cell's side padding so that headings line up with their columns, and sets the
 * alignment because browsers centre a th by default.
 */
export const tableHeadStyle: CSSProperties = {
  ...capsLabelStyle,
  padding: '7px 8px',
  borderBottom: '1px solid var(--line-strong)',
  textAlign: 'left',
  whiteSpace: 'nowrap',
};
/**
 * Digits of equal width, aligned right, put units under units when the numbers have the same
 * decimals.
 */
export const numberCellStyle: CSSProperties = {
  ...tableCellStyle,
  ...monoDigitsStyle,
  textAlign: 'right',
  whiteSpace: 'nowrap',
};

/* ---- Panels ---- */

export const noticeBoxStyle: CSSProperties = {
  padding: 'var(--space-3) var(--space-4)',
  border: '1px solid var(--line-strong)',
  borderRadius: 'var(--radius-lg)',
  background: 'var(--surface-raised)',
};
/**
 * The notice box at full width; its left alignment holds even inside a centred parent.
 */
export const panelStyle: CSSProperties = { ...noticeBoxStyle, width: '100%', textAlign: 'left' };
export const panelTitleStyle: CSSProperties = {
  margin: 0,
  color: 'var(--text-1)',
  fontFamily: 'var(--font-display)',
  fontSize: 'var(--text-sm)',
  fontWeight: 700,
  letterSpacing: 'var(--tracking-wide)',
  textTransform: 'uppercase',
};

export const buttonRowStyle: CSSProperties = {
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 'var(--space-2)',
  marginTop: 'var(--space-3)',
};
/**
 * Keeps the row's wrapping and gap and moves the buttons to the end.
 */
export const panelActionsStyle: CSSProperties = { ...buttonRowStyle, justifyContent: 'flex-end' };

/* ---- Controls ---- */

const rowButtonStyle: CSSProperties = {
  width: '100%',
  minHeight: 44,
  padding: '9px 14px',
  borderRadius: 'var(--radius-md)',
  color: 'var(--text-1)',
  textAlign: 'left',
  cursor: 'pointer',
};
/** Its label stands above the line that describes it. */
export const optionCardStyle: CSSProperties = {
  ...rowButtonStyle,
  display: 'flex',
  flexDirection: 'column',
  gap: 3,
  border: '1px solid var(--line-strong)',
  background: 'var(--surface-raised)',
};
/**
 * Shares the 44px minimum height and the padding with optionCardStyle, but lays its content out in
 * a row.
 */
export const pickRowStyle: CSSProperties = {
  ...rowButtonStyle,
  display: 'flex',
  alignItems: 'center',
  gap: 'var(--space-3)',
  border: '1px solid var(--line)',
  background: 'var(--surface-card)',
};
export const textInputStyle: CSSProperties = {
  width: '100%',
  minHeight: 44,
  padding: '0 13px',
  border: '1px solid var(--line-strong)',
  borderRadius: 'var(--radius-md)',
  background: 'var(--surface-card)',
  color: 'var(--text-1)',
  // A phone's browser zooms into a field with smaller text.
  fontSize: 16,
};

/**
 * Clears the browser's border and background, so minHeight and padding alone make the area to
 * press larger than the words.
 */
export const textButtonStyle: CSSProperties = {
  minHeight: 40,
  padding: '0 var(--space-2)',
  border: 0,
  borderRadius: 'var(--radius-sm)',
  background: 'none',
  color: 'var(--accent-text)',
  fontSize: 'var(--text-sm)',
  fontWeight: 600,
  cursor: 'pointer',
};
export const capsTextButtonStyle: CSSProperties = {
  ...textButtonStyle,
  fontFamily: 'var(--font-display)',
  fontWeight: 700,
  letterSpacing: 'var(--tracking-wide)',
  textTransform: 'uppercase',
};
/**
 * flex: none keeps the button 40px wide in a crowded row, where it would otherwise be squeezed.
 */
export const iconButtonStyle: CSSProperties = {
  width: 40,
  height: 40,
  flex: 'none',
  padding: 0,
  border: 0,
  borderRadius: 'var(--radius-md)',
  background: 'none',
  color: 'var(--text-quiet)',
  fontSize: 20,
  lineHeight: 1,
  cursor: 'pointer',
};
/**
 * Both border and padding replace values that come down from textButtonStyle, where the border is
 * 0; the 40px minimum height stays.
 */
export const outlinePillButtonStyle: CSSProperties = {
  ...capsTextButtonStyle,
  padding: '0 16px',
  border: '1px solid var(--accent-line)',
  borderRadius: 'var(--radius-pill)',
};
/**
 * The 38 replaces the 40 inherited from textButtonStyle by way of two other styles.
 */
export const preregButtonStyle: CSSProperties = { ...outlinePillButtonStyle, minHeight: 38, whiteSpace: 'nowrap' };

/* ---- Pills ---- */

export const pillStyle: CSSProperties = {
  display: 'inline-flex',
  alignItems: 'center',
  padding: '3px 10px',
  border: '1px solid var(--line-strong)',
  borderRadius: 'var(--radius-pill)',
  fontFamily: 'var(--font-display)',
  fontSize: 'var(--text-2xs)',
  fontWeight: 700,
  letterSpacing: 'var(--tracking-wide)',
  textTransform: 'uppercase',
};
/**
 * The border turns transparent instead of being removed, so its 1px still counts and the pill
 * stays as large as its neighbours. borderColor has to follow the spread, since the shorthand
 * border would reset it.
 */
export const registeredPillStyle: CSSProperties = {
  ...pillStyle,
  borderColor: 'transparent',
  background: 'var(--win)',
  color: 'var(--ink-900)',
  whiteSpace: 'nowrap',
};
/**
 * Changes only the style part of the inherited border; its width and colour stay.
 */
export const closedPillStyle: CSSProperties = { ...pillStyle, borderStyle: 'dashed', color: 'var(--text-quiet)' };
/**
 * Zero spacing and textTransform: none undo the capitals of the base pill, so names show as they
 * are written.
 */
export const deckChipStyle: CSSProperties = {
  ...pillStyle,
  color: 'var(--text-2)',
  fontFamily: 'var(--font-sans)',
  fontWeight: 600,
  letterSpacing: 0,
  textTransform: 'none',
};
/** A provisional award may still go to somebody else: its border is dashed. */
export const awardChipStyle = (provisional: boolean): CSSProperties => ({
  ...pillStyle,
  border: `1px ${provisional ? 'dashed' : 'solid'} var(--accent-line)`,
  background: provisional ? 'none' : 'var(--accent-soft)',
  color: 'var(--accent-text)',
});
