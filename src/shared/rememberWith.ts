/**
 * Keeps an answer with the object it was computed from, for as long as that object lives.
 * Only for objects that no longer change, like a folded event; the fold itself, still building one, must not ask.
 */
export function rememberWith<Subject extends object, Answer>(
  compute: (subject: Subject) => Answer,
): (subject: Subject) => Answer {
  const answers = new WeakMap<Subject, { answer: Answer }>();
  return (subject) => {
    let known = answers.get(subject);
    if (!known) {
      known = { answer: compute(subject) };
      answers.set(subject, known);
    }
    return known.answer;
  };
}
