/*
 * Ready-made rows that tie one named setting to one kind of control. Each reads its value and its
 * setter through useSetting, draws a SettingRow and passes what is chosen straight to the setter.
 * The switch, pill and plain level rows vanish while useHasControl says no; the select and the own
 * level leave that to whoever draws them.
 */
import { Button } from '../../../../kit/controls/button';
import { Switch } from '../../../../kit/controls/choices/switch';
import { PillChoice, type PillOption } from '../../../../kit/controls/choices/tab-pills';
import { useSpell } from '../../../../window/spelling/spelling';
import type { SettingsForm } from '../../facts/settings-form';
import { Level } from './level';
import { SettingRow } from './page';
import { useHasControl, useSetting } from './use-setting';

/** The settings whose values are of one type. */
type Named<Value> = {
  /**
   * Compares both ways at once, so the types must match exactly: for number, a setting of number |
   * null becomes never and drops out of the union of names.
   */
  [Name in keyof SettingsForm]: [SettingsForm[Name], Value] extends [Value, SettingsForm[Name]] ? Name : never;
}[keyof SettingsForm];

interface Words {
  readonly label: string;
  readonly description: string;
}

export function SwitchSetting({ name, ...words }: Words & { readonly name: Named<boolean> }) {
  const [isOn, choose] = useSetting(name);
  // The return comes after both hooks, so they run in the same order on each drawing, whether the
  // row shows or not.
  if (!useHasControl(name)) return null;
  return (
    <SettingRow {...words}>
      <Switch label={words.label} checked={isOn} onChange={choose} />
    </SettingRow>
  );
}

export function PillSetting<Name extends keyof SettingsForm>({
  name,
  options,
  ...words
}: Words & { readonly name: Name; readonly options: readonly PillOption<SettingsForm[Name] & (string | number)>[] }) {
  const [value, choose] = useSetting(name);
  if (!useHasControl(name)) return null;
  // A value that is not among the options gives null, and no pill is marked. The ?? lets an option
  // whose value is 0 be chosen.
  const chosen = options.find((option) => option.value === value)?.value ?? null;
  return (
    <SettingRow {...words}>
      <PillChoice name={name} label={words.label} options={options} value={chosen} onSelect={choose} />
    </SettingRow>
  );
}

/** For choices that need more than a word. */
export function SelectSetting<Name extends keyof SettingsForm>({
  name,
  options,
  ...words
}: Words & { readonly name: Name; readonly options: readonly PillOption<SettingsForm[Name] & string>[] }) {
  const [value, choose] = useSetting(name);
  const spell = useSpell();
  return (
    <SettingRow {...words}>
      <select
        className="form-select"
        aria-label={spell(words.label)}
        value={String(value)}
        onChange={({ currentTarget }) => {
          // Looked up by position because the element's own value is a plain string, while the
          // option keeps the setting's type. With nothing selected the index is -1, and nothing is
          // changed.
          const chosen = options[currentTarget.selectedIndex];
          if (chosen) choose(chosen.value);
        }}
      >
        {options.map((option) => (
          <option key={option.value} value={option.value}>
            {spell(option.label)}
          </option>
        ))}
      </select>
    </SettingRow>
  );
}

export function LevelSetting({ name, ...words }: Words & { readonly name: Named<number> }) {
  const [level, choose] = useSetting(name);
  if (!useHasControl(name)) return null;
  return (
    <SettingRow {...words}>
      <Level label={words.label} value={level} onChange={({ currentTarget }) => choose(currentTarget.valueAsNumber)} />
    </SettingRow>
  );
}

/** A level that stands at its purpose's own until another is chosen. */
export function OwnLevelSetting({
  name,
  standing,
  ...words
}: Words & { readonly name: Named<number | null>; readonly standing: number }) {
  // Null means that no level was chosen. With a standing level of 70, null shows 70 and no Reset;
  // dragging to 0 stores 0, which ?? keeps, and Reset appears. Reset writes null, and the slider
  // is back at 70.
  const [level, choose] = useSetting(name);
  const spell = useSpell();
  return (
    <SettingRow {...words}>
      {level !== null && (
        <Button variant="text" size="sm" aria-label={spell(`Reset ${words.label}`)} onClick={() => choose(null)}>
          {spell('Reset')}
        </Button>
      )}
      <Level
        label={words.label}
        value={level ?? standing}
        onChange={({ currentTarget }) => choose(currentTarget.valueAsNumber)}
      />
    </SettingRow>
  );
}
