import { sameList } from './lists/same-list';

/**
 * The same function, which answers at once when it is asked the same of a subject as the last time: for what every display
 * frame asks. The subject may never change.
 */
export function rememberLast<Subject extends object, Facts extends readonly unknown[], Answer>(
  work: (subject: Subject, ...facts: Facts) => Answer,
): (subject: Subject, ...facts: Facts) => Answer {
  const known = new WeakMap<Subject, { readonly facts: Facts; readonly answer: Answer }>();
  return (subject, ...facts) => {
    const last = known.get(subject);
    if (last && sameList(last.facts, facts)) return last.answer;
    const answer = work(subject, ...facts);
    known.set(subject, { facts, answer });
    return answer;
  };
}
