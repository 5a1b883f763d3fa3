/*
 * Puts a text area for the presenter's notes in a panel section, with the text held by the parent.
 */
import { useId } from 'react';
import { useSpell } from '../../window/spelling/spelling';
import { TextArea } from '../controls/text-area';
import { PanelSection } from './panel';

/** What the operator alone reads while the slide is on air. */
export function NotesSection({
  value,
  onChange,
}: {
  readonly value: string;
  readonly onChange: (notes: string) => void;
}) {
  // Shared by the title and the text area: PanelSection then makes its title a label, so a press
  // on it focuses the field.
  const id = useId();
  const spell = useSpell();
  return (
    <PanelSection title="Presenter notes" titleFor={id}>
      <TextArea
        id={id}
        className="form-control"
        rows={3}
        placeholder={spell('Notes visible only on operator screen...')}
        value={value}
        onChange={onChange}
      />
    </PanelSection>
  );
}
