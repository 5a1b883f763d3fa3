import { useStore } from 'zustand';
import { hasControl, type SettingsForm, settingOf } from '../../facts/settings-form';
import { useSettings } from '../../state/settings';

/** A setting as its control shows it, and what changes it. */
export function useSetting<Name extends keyof SettingsForm>(name: Name) {
  const { form } = useSettings();
  const value = useStore(form, (shown) => settingOf(shown, name));
  return [value, (chosen: SettingsForm[Name]) => void form.choose(name, chosen)] as const;
}

/** Whether the setting has a control now. */
export function useHasControl(name: keyof SettingsForm): boolean {
  const { form, brand } = useSettings();
  return useStore(form, (shown) => hasControl(name, brand.gates, shown));
}
