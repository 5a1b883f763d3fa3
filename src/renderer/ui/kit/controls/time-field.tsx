import { type InputHTMLAttributes, useState } from 'react';

export interface TimeFieldProps
  extends Omit<InputHTMLAttributes<HTMLInputElement>, 'value' | 'onChange' | 'onBlur' | 'onKeyDown' | 'type'> {
  /** What stands in the field while nobody types. */
  readonly value?: string | undefined;
  readonly onTyped: (text: string) => void;
  /** What the typed text was tidied to, when that is another text. */
  readonly onSettled?: (canonical: string) => void;
  readonly canonicalise: (text: string) => string;
}

/** A time as text. Half of one may stand in it while it is typed; it settles on Enter, or when the field is left. */
export function TimeField({ value = '', onTyped, onSettled, canonicalise, ...rest }: TimeFieldProps) {
  const [typed, setTyped] = useState<string | null>(null);

  function settle() {
    if (typed === null) return;
    setTyped(null);
    const canonical = canonicalise(typed);
    if (canonical !== typed) onSettled?.(canonical);
  }

  return (
    <input
      {...rest}
      type="text"
      value={typed ?? value}
      onChange={({ currentTarget: { value: text } }) => {
        setTyped(text);
        onTyped(text);
      }}
      onBlur={settle}
      onKeyDown={({ key }) => key === 'Enter' && settle()}
    />
  );
}
