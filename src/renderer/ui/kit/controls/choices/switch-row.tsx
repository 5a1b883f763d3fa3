import { Spell } from '../../../window/spelling/spelling';
import { Switch } from './switch';

/** On or off, with a sentence under its name: a press anywhere on the row flips it. */
export const SwitchRow = ({
  title,
  words,
  label,
  ...state
}: {
  readonly title: string;
  readonly words: string;
  /** All that screen readers call it, where the sentence tells what it is set to. */
  readonly label?: string;
  readonly checked: boolean;
  readonly disabled: boolean;
  readonly onChange: (checked: boolean) => void;
}) => (
  <label className="qx-option">
    <span className="qx-row-words">
      <div>
        <Spell>{title}</Spell>
      </div>
      <div>
        <Spell>{words}</Spell>
      </div>
    </span>
    <Switch {...state} {...(label !== undefined && { label })} />
  </label>
);
