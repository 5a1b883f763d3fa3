import { type ReactNode, useId } from 'react';

/** A form's value, one of those that share a `name`. */
export interface RadioChoice {
  readonly name: string;
  readonly value: string;
  readonly checked: boolean;
  readonly disabled?: boolean | undefined;
  readonly onSelect: () => void;
  readonly id?: string | undefined;
}

/** A radio button that is seen, and pressed, as its label. */
export function LabelledRadio({
  id,
  onSelect,
  className,
  children,
  ...radio
}: RadioChoice & { readonly className: string; readonly children?: ReactNode }) {
  const minted = useId();
  const inputId = id ?? `${minted}-${radio.value}`;
  return (
    <>
      <input {...radio} className="visually-hidden" type="radio" id={inputId} onChange={onSelect} />
      <label className={className} htmlFor={inputId}>
        {children}
      </label>
    </>
  );
}
