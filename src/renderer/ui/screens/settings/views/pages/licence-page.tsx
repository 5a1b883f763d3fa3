/*
 * One text field bound to the ccliLicenceNumber setting, handing each change to the form as it is
 * typed.
 */
import { useSpell } from '../../../../window/spelling/spelling';
import { Page, SettingRow, SettingsGroup } from '../page/page';
import { useSetting } from '../page/use-setting';

/**
 * Used for both the visible label and the field's accessible name, so that the two agree.
 */
const LABEL = 'CCLI Licence Number';

export function LicencePage() {
  // A string in spite of its name: leading zeros and an empty field are kept as typed.
  const [number, choose] = useSetting('ccliLicenceNumber');
  return (
    <Page id="ccli" title="CCLI">
      <SettingsGroup>
        <SettingRow
          label={LABEL}
          description="Shown briefly in the corner of the output when licensed content plays, to meet your CCLI licence terms. Leave blank to hide it."
        >
          <input
            className="form-control qx-setting-text"
            aria-label={useSpell()(LABEL)}
            placeholder="e.g. 1234567"
            maxLength={40}
            autoComplete="off"
            spellCheck={false}
            value={number}
            onChange={({ currentTarget }) => choose(currentTarget.value)}
          />
        </SettingRow>
      </SettingsGroup>
    </Page>
  );
}
