/*
 * Draws a gallery of the kit's components and shared styles, one section under the other, with
 * fixed sample data written into the code. `Section`, `Row` and `Columns` give the parts their
 * common layout. The sections take no props and share no state: fields, tabs, dialogs and the
 * scanner each keep their own, so a click in one does not render the others again. A new state of
 * a component is shown by adding one more sample to its section.
 */
import { useRef, useState, type ReactNode } from 'react';
import { CheckInCodeQr } from './codes/CheckInCodeQr';
import { QrCanvas } from './codes/QrCanvas';
import { QrScanner } from './codes/QrScanner';
import { Button } from './controls/Button';
import { OptionChip } from './controls/OptionChip';
import { Tabs } from './controls/Tabs';
import { ZoomControl } from './controls/ZoomControl';
import { ModalDialog } from './dialogs/ModalDialog';
import { PromptDialog } from './dialogs/PromptDialog';
import { ColorField } from './fields/ColorField';
import { ImageUrlField } from './fields/ImageUrlField';
import { SelectField } from './fields/SelectField';
import { TextField } from './fields/TextField';
import { useDragScroll } from './hooks/useDragScroll';
import { useFitWidth } from './hooks/useFitWidth';
import { Badge } from './layout/Badge';
import { Card } from './layout/Card';
import { PageFrame } from './layout/PageFrame';
import { PreregBox, PreregButtonRow, PreregStatusRow } from './layout/PreregBox';
import { MatchCard } from './matches/MatchCard';
import { SeedChip } from './matches/SeedChip';
import { StandingsHeader } from './matches/StandingsHeader';
import { StandingsRow } from './matches/StandingsRow';
import { useBracketZoom } from './matches/useBracketZoom';
import { AuraAvatar } from './people/AuraAvatar';
import { AuraFace } from './people/AuraFace';
import { AuraFrame } from './people/AuraFrame';
import { pickableAuraColors } from './people/auraPalette';
import { Avatar } from './people/Avatar';
import { ROLE_TAG_ORDER } from './people/roleTagInfo';
import { RoleTags } from './people/RoleTags';
import { injectSpectrumRingStyle } from './people/spectrumRing';
import { TeamChip } from './people/TeamChip';
import * as styles from './style/styleTokens';

/** Every component in its states, for whoever changes one. Part of `npm run dev` only. */
export default function KitPage() {
  // The sections stand in the order of this list. As none depends on another, one can be moved or
  // left out here without touching the rest.
  return (
    <PageFrame>
      <header style={{ margin: 'var(--space-6) 0 var(--space-7)' }}>
        <h1 style={{ margin: 0, font: '700 var(--text-3xl)/1.1 var(--font-display)' }}>Kit</h1>
        <p style={{ margin: 'var(--space-2) 0 0', color: 'var(--text-2)' }}>Every component in its states.</p>
      </header>
      <div className="bx-stack" style={{ gap: 'var(--space-8)' }}>
        <Colors />
        <Buttons />
        <BadgesAndTags />
        <Fields />
        <TabStrips />
        <Cards />
        <People />
        <Matches />
        <Standings />
        <Bracket />
        <Dialogs />
        <Codes />
        <TextStyles />
      </div>
    </PageFrame>
  );
}

/**
 * The title is an h2 below the page's h1, which leaves h3 for headings inside the samples.
 * Children are stacked by the `bx-stack` class, so a section needs no margins between its rows.
 */
function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section>
      <h2
        style={{
          margin: '0 0 var(--space-4)',
          paddingBottom: 'var(--space-2)',
          borderBottom: '1px solid var(--line-strong)',
          font: '700 var(--text-lg)/1.3 var(--font-display)',
        }}
      >
        {title}
      </h2>
      <div className="bx-stack">{children}</div>
    </section>
  );
}

function Row({ children }: { children: ReactNode }) {
  return (
    <div className="bx-row" style={{ gap: 'var(--space-3)' }}>
      {children}
    </div>
  );
}

/**
 * For samples that should fill the width, where `Row` leaves them at their own size. `min` is the
 * narrowest column in pixels before the grid drops to fewer columns.
 */
function Columns({ min = 280, children }: { min?: number; children: ReactNode }) {
  // The inner min() keeps a column from being wider than its container: with 280 in a box of 240
  // pixels the lower limit becomes 240, and one column fits instead of sticking out by 40. With
  // auto-fill, empty tracks keep their place, so two samples on a wide screen do not stretch over
  // the whole row.
  const gridTemplateColumns = `repeat(auto-fill, minmax(min(${min}px, 100%), 1fr))`;
  return <div style={{ display: 'grid', gridTemplateColumns, gap: 'var(--space-4)' }}>{children}</div>;
}

/**
 * Names of CSS custom properties without their leading dashes, one inner list for each row. The
 * first name of a list is also the key of its row, so no two lists may begin with the same one.
 */
const COLORS = [
  ['ink-900', 'ink-800', 'ink-700', 'ink-600', 'ink-500', 'ink-400', 'ink-300'],
  ['text-1', 'text-2', 'text-quiet', 'text-3', 'text-4'],
  ['accent', 'accent-text', 'accent-600', 'accent-300', 'blade', 'blade-600', 'blade-300', 'steel'],
  ['win', 'loss', 'draw', 'live', 'info'],
];

/**
 * Each swatch reads its property through var(), so a changed value shows here by itself, and only
 * a new or renamed property needs an edit of the list. A name that the stylesheet does not define
 * leaves the swatch transparent, with its border and label still there.
 */
function Colors() {
  return (
    <Section title="Colours">
      {COLORS.map((family) => (
        <Row key={family[0]}>
          {family.map((name) => (
            <div key={name} style={{ width: 84 }}>
              <div
                style={{
                  height: 44,
                  border: '1px solid var(--line-strong)',
                  borderRadius: 'var(--radius-md)',
                  background: `var(--${name})`,
                }}
              />
              <div style={{ ...styles.mutedTextStyle, ...styles.monoDigitsStyle, marginTop: 4 }}>{name}</div>
            </div>
          ))}
        </Row>
      ))}
    </Section>
  );
}

/**
 * `as const` keeps the entries as literal types. As plain strings they would not fit a `variant`
 * prop that takes a fixed set of names.
 */
const BUTTON_VARIANTS = ['primary', 'secondary', 'outline', 'ghost', 'danger'] as const;

/**
 * Three sizes by five variants give fifteen buttons, each labelled with its own variant. The
 * samples below them add one feature at a time: icons on either side, the notch, the disabled
 * look. The box of 260 pixels is there to be too narrow, so that it shows what a block button does
 * with a label that does not fit.
 */
function Buttons() {
  return (
    <Section title="Button">
      {(['lg', 'md', 'sm'] as const).map((size) => (
        <Row key={size}>
          {BUTTON_VARIANTS.map((variant) => (
            <Button key={variant} type="button" variant={variant} size={size}>
              {variant}
            </Button>
          ))}
        </Row>
      ))}
      <Row>
        <Button type="button" iconLeft={<span aria-hidden="true">＋</span>}>
          Add player
        </Button>
        <Button type="button" variant="secondary" iconRight={<span aria-hidden="true">→</span>}>
          Next round
        </Button>
        <Button type="button" notch>
          Start event
        </Button>
        <Button type="button" disabled>
          Disabled
        </Button>
        <Button type="button" variant="secondary" disabled>
          Disabled
        </Button>
      </Row>
      <div style={{ maxWidth: 260 }}>
        <Button type="button" block>
          A label much longer than its button
        </Button>
      </div>
      <Row>
        <OptionChip>Option</OptionChip>
        <OptionChip active>Chosen</OptionChip>
        <OptionChip tone="loss">Forfeit</OptionChip>
        <OptionChip tone="loss" active>
          Forfeit, chosen
        </OptionChip>
        <OptionChip disabled>Disabled</OptionChip>
      </Row>
    </Section>
  );
}

/**
 * Used for two rows, first without and then with `solid`, so a tone added here appears in both.
 */
const BADGE_TONES = ['neutral', 'accent', 'blade', 'win', 'loss', 'draw', 'live', 'info'] as const;

/**
 * The tones are compared in the first two rows, and the third combines shape, dot and pulse.
 * `awardChipStyle` is a function, unlike the style objects next to it, and is called once with
 * each value of its flag. The role tags take the whole of `ROLE_TAG_ORDER` with 'champ' put after
 * it, so a tag added to that order shows up here without an edit.
 */
function BadgesAndTags() {
  return (
    <Section title="Badge, seed and role tags">
      <Row>
        {BADGE_TONES.map((tone) => (
          <Badge key={tone} tone={tone}>
            {tone}
          </Badge>
        ))}
      </Row>
      <Row>
        {BADGE_TONES.map((tone) => (
          <Badge key={tone} tone={tone} solid>
            {tone}
          </Badge>
        ))}
      </Row>
      <Row>
        <Badge square>Square</Badge>
        <Badge tone="win" dot>
          Dot
        </Badge>
        <Badge tone="live" solid dot pulse>
          Live
        </Badge>
        <SeedChip seed={1} top />
        <SeedChip seed={12} />
        <SeedChip seed={3} size="lg" />
      </Row>
      <RoleTags tags={[...ROLE_TAG_ORDER, 'champ']} />
      <Row>
        <span style={styles.awardChipStyle(false)}>Champion</span>
        <span style={styles.awardChipStyle(true)}>Provisional</span>
        <span style={styles.registeredPillStyle}>✓ Pre-registered</span>
        <span style={styles.closedPillStyle}>Closed</span>
        <span style={styles.deckChipStyle}>Deck 1</span>
        <span style={styles.pillStyle}>Invited</span>
      </Row>
    </Section>
  );
}

/**
 * The text fields run on `defaultValue` and keep what is typed in the DOM; only the logo and the
 * colour are held in state, because their fields are given a value and report changes. The error
 * under the e-mail is a fixed text, so it stays whatever is typed. `uploadImage` sends nothing
 * anywhere: it makes an object URL for the chosen file, which is valid in this browser and as long
 * as this document lives.
 */
function Fields() {
  const [logo, setLogo] = useState('');
  // Feeds the colour field alone. Picking another colour does not recolour the page, whose accent
  // comes from the stylesheet.
  const [color, setColor] = useState('#f5b524');
  return (
    <Section title="Fields">
      <Columns>
        <TextField label="Player name" placeholder="Ana Lopez" />
        <TextField label="Event code" mono defaultValue="K7QX-42" hint="Six characters, from the organizer’s screen." />
        <TextField label="E-mail" defaultValue="ana@" error="This address is not complete." />
        <TextField label="Search" icon={<SearchIcon />} placeholder="Name or @handle" />
        <SelectField
          label="Format"
          options={['Swiss rounds → top cut', 'Round robin only', 'Double elimination only']}
        />
        <TextField label="Disabled" disabled defaultValue="Locked after round 1" />
        <ImageUrlField
          label="Sponsor logo"
          value={logo}
          onChange={setLogo}
          uploadImage={async (file) => URL.createObjectURL(file)}
        />
        <ColorField label="Accent" showsValue value={color} onChange={setColor} />
      </Columns>
    </Section>
  );
}

/**
 * The stroke is `currentColor`, so the icon follows the text colour around it, and it is hidden
 * from screen readers because the field has its own label. The handle starts at 10.6, 10.6, about
 * 5.1 from the centre of the ring. The ring's stroke reaches out to 4.6 + 0.8 = 5.4, so the two
 * lines join without a gap. A thinner stroke or a smaller ring can open one.
 */
function SearchIcon() {
  return (
    <svg
      width="16"
      height="16"
      viewBox="0 0 16 16"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.6"
      aria-hidden="true"
    >
      <circle cx="7" cy="7" r="4.6" />
      <path d="m10.6 10.6 3.4 3.4" strokeLinecap="round" />
    </svg>
  );
}

function TabStrips() {
  // One value drives both strips, so a click in either moves the two together. It has to be the
  // `id` of one of the items below.
  const [tab, setTab] = useState('rounds');
  // The counts cover three cases: a number, zero, and none at all. Keep both the 0 and the item
  // without `count`, as a check for truthiness in `Tabs` would treat them alike.
  const items = [
    { id: 'players', label: 'Players', count: 48 },
    { id: 'rounds', label: 'Rounds', count: 5 },
    { id: 'knockout', label: 'Knockout', count: 0 },
    { id: 'standings', label: 'Standings' },
  ];
  return (
    <Section title="Tabs">
      <Tabs items={items} value={tab} onChange={setTab} />
      <Tabs items={items} value={tab} onChange={setTab} variant="line" />
    </Section>
  );
}

/**
 * After the first card, which has a button in its header, each card sets a single look, so a
 * difference between two of them comes from that one prop. The empty `onClick` gives the
 * interactive card a handler without any effect. `PreregBox` stands last, with its status row and
 * button row filled.
 */
function Cards() {
  // One element, placed in six cards. React elements are immutable, so the same one may stand in
  // several places.
  const text = <p style={{ margin: 0, color: 'var(--text-2)' }}>Five rounds, then the best eight play on.</p>;
  return (
    <Section title="Card">
      <Columns>
        <Card
          title="Swiss rounds"
          action={
            <Button type="button" size="sm" variant="secondary">
              Edit
            </Button>
          }
        >
          {text}
        </Card>
        <Card title="Raised" raised>
          {text}
        </Card>
        <Card title="Glow" glow>
          {text}
        </Card>
        <Card title="Accent edge" accentEdge>
          {text}
        </Card>
        <Card title="Notch" notch>
          {text}
        </Card>
        <Card title="Interactive" interactive onClick={() => undefined}>
          {text}
        </Card>
        <PreregBox accent>
          <h3 style={styles.panelTitleStyle}>Spring Cup</h3>
          <p style={styles.panelHintStyle}>Saturday, 10:00. Bring three beys.</p>
          <PreregStatusRow>
            <span style={styles.registeredPillStyle}>✓ Pre-registered</span>
          </PreregStatusRow>
          <PreregButtonRow>
            <button type="button" style={styles.preregButtonStyle}>
              Pre-register
            </button>
          </PreregButtonRow>
        </PreregBox>
      </Columns>
    </Section>
  );
}

/**
 * The samples lean towards awkward input: an empty name, a name too long for its place, chips
 * without seed, tag or result. The row of faces takes the pickable colours, then three more names,
 * a hex value and null. For null the `??` supplies the name 'none', and React turns the key into
 * the text "null", so it stays distinct from the others. Of the five frames, levels 1 to 4 are
 * gold and level 5 takes 'spectrum'.
 */
function People() {
  // Runs during render, before the elements of this section reach the page. React may render a
  // component more than once, so whatever is called here has to bear repetition.
  injectSpectrumRingStyle();
  return (
    <Section title="Avatar, team chip and aura">
      <Row>
        <Avatar name="Ana Lopez" size="sm" />
        <Avatar name="Ana Lopez" status="online" />
        <Avatar name="Ben" size="lg" round ring status="live" />
        <Avatar name="Chiara De Luca" size="xl" status="idle" />
        <Avatar name="" status="off" />
      </Row>
      <Columns>
        <TeamChip name="Ana Lopez" seed={4} sub="3 beys" tag="ES" flair={<AuraFace name="Ana" auraColor="gold" />} />
        <TeamChip name="A player with a name that is far too long for its place" seed={17} tag="PT" />
        <TeamChip name="Ben Okafor" result="loss" seed={9} />
      </Columns>
      <Row>
        {[...pickableAuraColors, 'king', 'slayer', 'spectrum', '#7fd4ff', null].map((color) => (
          <AuraFace key={color} name={color ?? 'none'} auraColor={color} size={32} />
        ))}
        <AuraAvatar name="Ana" aura="teal" size={40} />
        <AuraAvatar name="Ana" size={40} />
      </Row>
      <Columns min={200}>
        {[1, 2, 3, 4, 5].map((level) => (
          <AuraFrame key={level} level={level} color={level === 5 ? 'spectrum' : 'gold'}>
            <div style={{ ...styles.panelStyle, borderRadius: 8 }}>Level {level}</div>
          </AuraFrame>
        ))}
      </Columns>
    </Section>
  );
}

/**
 * Shared by the match cards and the bracket. Ana has a `tag` and Ben has none, so each card shows
 * both forms side by side.
 */
const ANA = { name: 'Ana Lopez', seed: 1, tag: 'ES' };
const BEN = { name: 'Ben Okafor', seed: 8 };

/**
 * Four stages of a match: one with no status that can be clicked, one live, one final, and one
 * whose second team is still only a text without a seed. Scores are given to the live and the
 * final card alone.
 */
function Matches() {
  return (
    <Section title="Match card">
      <Columns>
        <MatchCard round="Round 3" court="Table 4" teamA={ANA} teamB={BEN} interactive onClick={() => undefined} />
        <MatchCard round="Round 3" court="Table 1" status="live" teamA={ANA} teamB={BEN} scoreA={2} scoreB={3} />
        <MatchCard round="Round 2" court="Table 6" status="final" teamA={ANA} teamB={BEN} scoreA={4} scoreB={1} />
        <MatchCard round="Final" time="18:30" teamA={ANA} teamB={{ name: 'Winner of semifinal 2' }} />
      </Columns>
    </Section>
  );
}

/**
 * The rows are written in their final order, as nothing here sorts or adds up. Keep new ones
 * consistent: each has five rounds, with 3 points for a win and 1 for a draw, so Dov's 3 wins, 1
 * loss and 1 draw make 3 × 3 + 1 = 10. Ben and Chiara are level on 12 and stand in the order of
 * `buchholz`, 16 before 14.5. Names serve as React keys and must differ.
 */
const STANDINGS = [
  { name: 'Ana Lopez', seed: 4, wins: 5, losses: 0, points: 15, buchholz: 17 },
  { name: 'Ben Okafor', seed: 9, wins: 4, losses: 1, points: 12, buchholz: 16 },
  { name: 'Chiara De Luca', seed: 2, wins: 4, losses: 1, points: 12, buchholz: 14.5, tag: 'IT' },
  { name: 'Dov', seed: 31, wins: 3, losses: 1, draws: 1, points: 10, buchholz: 15 },
  { name: 'Eleonora Wolkenstein-Hohenberg', seed: 12, wins: 3, losses: 2, points: 9, buchholz: 13 },
];

/**
 * The rank is the position in the list, counted from 1. `index < 4` marks the first four rows as
 * qualified, which leaves the fifth to show the other look, and `index === 1` highlights the
 * second row, Ben's. Both come after the spread, so a field of the same name in a row would not
 * override them.
 */
function Standings() {
  return (
    <Section title="Standings">
      <Card title="After round 5" padded={false}>
        <StandingsHeader buchTitle="Points of all opponents together" />
        {STANDINGS.map((row, index) => (
          <StandingsRow key={row.name} rank={index + 1} {...row} qualified={index < 4} highlight={index === 1} />
        ))}
      </Card>
    </Section>
  );
}

function Bracket() {
  // Everything that changes the zoom comes from this one call: the buttons get `dec`, `inc` and
  // `reset`, the scrolling box gets `pinch`, and the width hook gets `fit`. The resulting `zoom`
  // goes to the control and, as a CSS property, to the drawing.
  const { zoom, dec, inc, reset, fit, pinch } = useBracketZoom();
  // Refers to the inner element, not to the box that scrolls. Its width is `max-content`, so four
  // rounds of 300 pixels keep at least 1200 however narrow the box is, and the box has something
  // to scroll.
  const drawing = useRef<HTMLDivElement>(null);
  useFitWidth(drawing, fit, []);
  // `useDragScroll` is called inside the markup below, yet it is a hook like the others: the call
  // must run on each render and must not move into a condition.
  return (
    <Section title="Zoom and drag">
      <Row>
        <ZoomControl zoom={zoom} onDec={dec} onInc={inc} onReset={reset} />
        <span style={styles.hintTextStyle}>Drag with the mouse, pinch with two fingers.</span>
      </Row>
      <div
        ref={useDragScroll(pinch)}
        style={{ overflow: 'auto', border: '1px solid var(--line)', borderRadius: 'var(--radius-lg)' }}
      >
        <div
          ref={drawing}
          style={{ display: 'flex', gap: 'var(--space-5)', width: 'max-content', padding: 'var(--space-4)', zoom }}
        >
          {['Quarterfinal', 'Semifinal', 'Final', 'Champion'].map((round) => (
            <div key={round} style={{ width: 300 }}>
              <MatchCard round={round} teamA={ANA} teamB={BEN} />
            </div>
          ))}
        </div>
      </div>
    </Section>
  );
}

function Dialogs() {
  // One value for all three dialogs, so two cannot be open at once. Null means that none is.
  const [open, setOpen] = useState<'modal' | 'prompt' | 'copy' | null>(null);
  // Shared by all ways out of a dialog. "Withdraw" does the same as "Cancel", and anything a
  // prompt hands to `onDone` is dropped, as this function takes no argument.
  const close = () => setOpen(null);
  // A dialog is mounted only while its name is in `open`, so it starts afresh each time, with its
  // default value back in place. The prompt's message is written in braces because a plain JSX
  // attribute would show the \n as two characters instead of breaking the line.
  return (
    <Section title="Dialogs">
      <Row>
        <Button type="button" variant="secondary" onClick={() => setOpen('modal')}>
          Modal dialog
        </Button>
        <Button type="button" variant="secondary" onClick={() => setOpen('prompt')}>
          Prompt
        </Button>
        <Button type="button" variant="secondary" onClick={() => setOpen('copy')}>
          Text to copy
        </Button>
      </Row>
      {open === 'modal' && (
        <ModalDialog title="Withdraw Team Falcon?" onClose={close} width={480}>
          <p style={{ margin: 0, color: 'var(--text-2)' }}>Its results so far stay. Later matches become walkovers.</p>
          <div style={styles.panelActionsStyle}>
            <Button type="button" variant="ghost" onClick={close}>
              Cancel
            </Button>
            <Button type="button" variant="danger" onClick={close}>
              Withdraw
            </Button>
          </div>
        </ModalDialog>
      )}
      {open === 'prompt' && (
        <PromptDialog
          message={'New name of the event\nPlayers see it at once.'}
          defaultValue="Spring Cup"
          readOnly={false}
          onDone={close}
        />
      )}
      {open === 'copy' && (
        <PromptDialog message="Copy this link" defaultValue="https://example.com/ev/spring" readOnly onDone={close} />
      )}
    </Section>
  );
}

function Codes() {
  // The scanner is mounted only while this is true. Closing it takes the component off the page,
  // and the button mounts a new one.
  const [scanning, setScanning] = useState(false);
  // The last text that was read. It stays on show when the scanner is opened again or closed
  // without a result, until another code replaces it.
  const [read, setRead] = useState('');
  return (
    <Section title="QR codes">
      <Row>
        <QrCanvas text="https://example.com/?judge=K7QX" />
        <CheckInCodeQr code="K7QX42" />
        <Button type="button" variant="secondary" onClick={() => setScanning(true)}>
          Scan a code
        </Button>
        {read && <span style={styles.monoDigitsStyle}>{read}</span>}
      </Row>
      {scanning && (
        <div style={{ maxWidth: 360 }}>
          <QrScanner
            onClose={() => setScanning(false)}
            onResult={(text) => {
              setRead(text);
              // One result ends the scan: the scanner unmounts, and a further code needs another
              // press of the button. React applies this together with the text above, so there is
              // no render with only one of the two.
              setScanning(false);
            }}
          />
        </div>
      )}
    </Section>
  );
}

/**
 * Uses the style objects on bare elements, with no kit component in between except one avatar, so
 * a change to a token's style can be judged by itself. In the table, `textAlign` follows the
 * spread of `tableHeadStyle` and so wins over any alignment in it. The figures are finished texts,
 * signs and dashes included, and the team name is the key of its row.
 */
function TextStyles() {
  return (
    <Section title="Text and row styles">
      <Columns>
        <div style={styles.panelStyle}>
          <h3 style={styles.panelTitleStyle}>Panel title</h3>
          <p style={styles.panelHintStyle}>A hint below it.</p>
          <p style={styles.panelNoteStyle}>A note.</p>
          <p style={styles.panelErrorStyle}>What went wrong.</p>
          <p style={styles.errorTextStyle}>An error line.</p>
          <p style={styles.warningTextStyle}>A warning line.</p>
          <p style={styles.positiveTextStyle}>A positive line.</p>
        </div>
        <div className="bx-stack bx-stack--tight">
          <span style={styles.blockLabelStyle}>Block label</span>
          <button type="button" style={styles.optionCardStyle}>
            <strong>Round robin</strong>
            <span style={styles.mutedTextStyle}>Everybody in a group meets everybody.</span>
          </button>
          <button type="button" style={styles.pickRowStyle}>
            <Avatar name="Ana Lopez" size="sm" /> Ana Lopez
          </button>
          <input aria-label="Text input" style={styles.textInputStyle} placeholder="Text input" />
        </div>
        <table style={{ borderCollapse: 'collapse', alignSelf: 'start' }}>
          <thead>
            <tr>
              <th style={styles.tableHeadStyle}>Team</th>
              <th style={{ ...styles.tableHeadStyle, textAlign: 'right' }}>Boards</th>
              <th style={{ ...styles.tableHeadStyle, textAlign: 'right' }}>Points</th>
            </tr>
          </thead>
          <tbody>
            {[
              ['Falcon', '9–3', '+14'],
              ['Northern Lights', '7–5', '−2'],
            ].map(([team, boards, points]) => (
              <tr key={team}>
                <td style={styles.tableCellStyle}>{team}</td>
                <td style={styles.numberCellStyle}>{boards}</td>
                <td style={styles.numberCellStyle}>{points}</td>
              </tr>
            ))}
          </tbody>
        </table>
        <Row>
          <button type="button" style={styles.textButtonStyle}>
            Text button
          </button>
          <button type="button" style={styles.capsTextButtonStyle}>
            Caps button
          </button>
          <button type="button" style={styles.outlinePillButtonStyle}>
            Pill button
          </button>
          <button type="button" style={styles.iconButtonStyle} aria-label="Remove">
            ×
          </button>
        </Row>
      </Columns>
    </Section>
  );
}
