import { type Ref, type TextareaHTMLAttributes, useImperativeHandle, useLayoutEffect, useRef } from 'react';

export interface TextAreaProps
  extends Omit<TextareaHTMLAttributes<HTMLTextAreaElement>, 'value' | 'defaultValue' | 'onChange'> {
  readonly value: string;
  readonly onChange: (words: string) => void;
  readonly ref?: Ref<HTMLTextAreaElement | null>;
}

/**
 * A field of several lines. React isn't told its value: it would write each letter into the field's default, too, and the
 * browser's Undo would take back one at a time.
 */
export function TextArea({ value, onChange, ref, ...rest }: TextAreaProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  useLayoutEffect(() => {
    // What is there already stays, with its steps back.
    if (field.current && field.current.value !== value) field.current.value = value;
  }, [value]);
  useImperativeHandle<HTMLTextAreaElement | null, HTMLTextAreaElement | null>(ref, () => field.current, []);
  return <textarea {...rest} ref={field} onChange={({ currentTarget }) => onChange(currentTarget.value)} />;
}
