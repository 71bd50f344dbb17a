/*
 * Lays out how a board is scored as a fold-out list of rules, with a table that can be placed
 * inside a rule because its text may be any React node.
 */
import type { ReactNode } from 'react';

/**
 * The title is also the React key, so two rules in one list must not share it.
 */
export type ExplainedRule = { icon: string; title: string; text: ReactNode };

type ExplainerProps = { title: string; rules: readonly ExplainedRule[]; note?: string };

/** How a board is reckoned, for whoever asks. */
export function Explainer({ title, rules, note }: ExplainerProps) {
  return (
    <details className="kvt-explain">
      <summary>{title}</summary>
      <ul>
        {rules.map((rule) => (
          <li key={rule.title}>
            <span aria-hidden>{rule.icon}</span>
            <strong>{rule.title}</strong>
            <div>{rule.text}</div>
          </li>
        ))}
      </ul>
      {note && <p className="kvt-explain__note">{note}</p>}
    </details>
  );
}

/**
 * The first cell of a row becomes its heading and its key, so it has to be unique. In the other
 * cells null is shown as a dash, while 0 stays 0.
 */
type PointsTableProps = { head: readonly string[]; rows: readonly (readonly (string | number | null)[])[] };

export function PointsTable({ head, rows }: PointsTableProps) {
  return (
    <div className="kvt-points__scroll">
      <table className="kvt-points">
        <thead>
          <tr>
            {head.map((cell) => (
              <th key={cell} scope="col">
                {cell}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map(([band, ...cells]) => (
            <tr key={band}>
              <th scope="row">{band}</th>
              {cells.map((cell, at) => (
                <td key={at}>{cell ?? '–'}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
