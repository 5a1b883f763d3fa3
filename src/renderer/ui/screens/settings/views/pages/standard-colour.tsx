/*
 * Draws the row for the standard background colour, with a picker and, where it applies, a reset
 * button. The stored choice and the brand's colour together give the shown name and colour, and a
 * pick passes through `storedStandardColour` with the brand's colour before it is saved.
 */
import { storedStandardColour } from '../../../../../../shared/songs/look/standard-look';
import { Button } from '../../../../kit/controls/button';
import { ColorPickerField } from '../../../../kit/controls/color-picker-field';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { shownStandardColour, standardSwatches } from '../../facts/standard-colour';
import { useSettings } from '../../state/settings';
import { SettingRow } from '../page/page';
import { useSetting } from '../page/use-setting';

const LABEL = 'Standard background colour';

export function StandardColourSetting() {
  const { standardColour: brand } = useSettings().brand.gates;
  // Null stands for no choice of one's own; Reset writes it.
  const [chosen, choose] = useSetting('standardBackgroundColour');
  const spell = useSpell();
  const shown = shownStandardColour(chosen, brand);
  // Without a colour to show, the whole row is left out. This has to stay below the hooks, which
  // must run on every render.
  if (!shown) return null;
  return (
    <SettingRow
      label={LABEL}
      description="The colour a song downloaded with the Standard background starts on. Songs already set to it keep their colour."
    >
      {!shown.isBrands && (
        <Button variant="text" size="sm" aria-label={spell(`Reset ${LABEL}`)} onClick={() => choose(null)}>
          {spell('Reset')}
        </Button>
      )}
      <span className="qx-note qx-setting-colour">
        <span>
          <Spell>{shown.name}</Spell>
        </span>
        <ColorPickerField
          value={shown.colour}
          onPick={(colour) => choose(storedStandardColour(colour, brand))}
          swatches={standardSwatches(brand)}
          ariaLabel={spell(LABEL)}
          title={spell('Choose colour')}
        />
      </span>
    </SettingRow>
  );
}
