import { type ReactNode, useId } from 'react';

/** One of several versions of the same thing. */
export interface VariantChoice {
  readonly id: string;
  readonly title: string;
  /** A picture before the title. */
  readonly leading?: ReactNode;
  /** Facts about it. */
  readonly trailing?: ReactNode;
  /** A control of its own, such as a menu: pressing it chooses nothing. */
  readonly accessory?: ReactNode;
}

export function VariantChoices({
  label,
  choices,
  chosenId,
  onChoose,
  name,
  id,
}: {
  readonly label: string;
  readonly choices: readonly VariantChoice[];
  readonly chosenId: string | null;
  readonly onChoose: (id: string) => void;
  readonly name?: string;
  readonly id?: string;
}) {
  const minted = useId();
  return (
    <div id={id} className="qx-rows" role="radiogroup" aria-label={label}>
      {choices.map((choice) => (
        <div key={choice.id} className="qx-choice" data-variant-id={choice.id}>
          <label>
            <input
              type="radio"
              className="form-check-input"
              name={name ?? minted}
              checked={choice.id === chosenId}
              onChange={() => onChoose(choice.id)}
            />
            {choice.leading}
            <span className="qx-row-words">
              <div className="qx-line">{choice.title}</div>
              {choice.trailing && <div className="qx-line">{choice.trailing}</div>}
            </span>
          </label>
          {choice.accessory}
        </div>
      ))}
    </div>
  );
}
