/*
 * Frames one numbered step as a section whose accessible name is the title alone, without the
 * number, and puts the step's content under the heading.
 */
import { type ReactNode, useId } from 'react';
import { Spell } from '../../../../../window/spelling/spelling';

export function Step({
  number,
  title,
  children,
}: {
  readonly number: number;
  readonly title: string;
  readonly children?: ReactNode;
}) {
  const id = useId();
  return (
    <section className="qx-step" aria-labelledby={id}>
      <h3>
        <b>{number}</b>
        <span id={id}>
          <Spell>{title}</Spell>
        </span>
      </h3>
      {children}
    </section>
  );
}
