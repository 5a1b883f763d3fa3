/*
 * One select for any output choice of a rig. The menu it is given reads the present choice, lists
 * the others and turns a pick into a rig change; this joins them to the store.
 */
import { sameOutputs } from '../../../../../../engine/bus/channel-map';
import { useSpell } from '../../../../window/spelling/spelling';
import { SettingRow } from '../../views/page/page';
import { menuChoices, type OutputMenu } from '../facts/choices';
import { choiceLabel } from '../facts/copy';
import type { Setup } from './setup';

/** Where something plays. What the rig holds stands there even if this device can't play it. */
export function OutputSelect({
  setup: { store, rig, map, device, isHeld },
  menu,
  label,
  description,
}: {
  readonly setup: Setup;
  readonly menu: OutputMenu;
  readonly label: string;
  readonly description: string;
}) {
  const spell = useSpell();
  const chosen = menu.chosen(rig, map);
  const offered = menuChoices(menu, rig, device.outputs);
  // A choice that isn't offered is added last. Without its own option, the select would show
  // another output as if that were chosen.
  const choices = offered.some((choice) => sameOutputs(choice, chosen)) ? offered : [...offered, chosen];
  return (
    <SettingRow label={label} description={description}>
      <select
        className="form-select"
        aria-label={spell(label)}
        disabled={isHeld}
        value={String(chosen)}
        onChange={({ currentTarget }) => {
          // Options are drawn in the order of `choices`, so the index leads back to the choice
          // itself, where `value` holds only its text.
          const choice = choices[currentTarget.selectedIndex];
          if (choice) void store.changeRig(menu.change(choice, rig, map));
        }}
      >
        {choices.map((choice) => (
          <option key={String(choice)} value={String(choice)}>
            {spell(choiceLabel(choice))}
          </option>
        ))}
      </select>
    </SettingRow>
  );
}
