import { useEffect, useRef, useState } from 'react';
import { makeChange } from '../../backend/client/useChange';
import { setCommunityMember, type CommunityMember } from '../../backend/communities/communities';
import type { Read } from '../../kit/hooks/useRead';

export type Person = CommunityMember & { orgId: string };
export type Answer = 'approve' | 'remove';

type Row = Person & {
  /** What was answered here last, and what the server said against it: nothing before it has spoken. */
  given?: { answer: Answer; refusal?: string };
};

const isSame = (one: Person) => (other: Person) => one.orgId === other.orgId && one.handle === other.handle;
const isSending = ({ given }: Row) => given !== undefined && given.refusal === undefined;

/** The answer that holds, whoever gave it; null for who still waits. */
function answerTo(person: Person, people: Person[]): Answer | null {
  const now = people.find(isSame(person));
  if (!now) return 'remove';
  return now.status === 'approved' ? 'approve' : null;
}

function withAnswer(person: Person, answer: Answer, people: Person[]): Person[] {
  const isThem = isSame(person);
  if (answer === 'remove') return people.filter((one) => !isThem(one));
  return people.map((one) => (isThem(one) ? { ...one, status: 'approved' } : one));
}

/**
 * Who asks to join, and what became of it. Rows keep their place until all are answered or the tab is left: whoever goes
 * down the list quickly answers those they see. The answers go out one after the other.
 */
export function useJoinAnswers(read: Read<Person[]>) {
  const people = read.data ?? [];
  const [rows, setRows] = useState<Row[]>([]);
  const lastSent = useRef(Promise.resolve());
  useEffect(() => () => setRows((before) => before.filter(isSending)), []);

  const requests = rows.map((row) => {
    const held = answerTo(row, people);
    const { answer, refusal } = row.given ?? {};
    return {
      ...row,
      held,
      sending: isSending(row) ? answer : undefined,
      refusal: answer === held ? undefined : refusal,
    };
  });
  const waiting = people.filter((person) => answerTo(person, people) === null);
  const added = waiting.filter((person) => !rows.some(isSame(person)));
  // Who has withdrawn is gone from the list, and that is what the refusal says.
  const isOver = waiting.length === 0 && requests.every(({ sending, refusal }) => !sending && !refusal);
  if (added.length > 0) setRows([...rows, ...added]);
  else if (read.data && isOver && rows.length > 0) setRows([]);

  function give(person: Person, answer: Answer) {
    const note = (given: Row['given']) =>
      setRows((before) => before.map((row) => (isSame(person)(row) ? { ...row, given } : row)));
    const send = async () => {
      const refusal = await makeChange(read, () => setCommunityMember(person.orgId, person.handle, answer), {
        isDone: (now) => answerTo(person, now) === answer,
        shown: (now) => withAnswer(person, answer, now),
        otherwise: 'That did not work',
      });
      note(refusal === null ? undefined : { answer, refusal });
    };
    note({ answer });
    lastSent.current = lastSent.current.then(send);
  }

  return { requests: read.data ? requests : [], waiting: waiting.length, give };
}
