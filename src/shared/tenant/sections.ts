import type { TenantConfig } from './config';

/** A section that the title bar and the menu go to. */
export interface Section {
  /** Also the view that it opens, and the brand's switch for it. */
  readonly name: SectionName;
  readonly label: string;
}

export type SectionName = (typeof NAVIGABLE_SECTIONS)[number]['name'];

/** In the order of the title bar. */
export const NAVIGABLE_SECTIONS = [
  { name: 'library', label: 'Library' },
  { name: 'store', label: 'Store' },
  { name: 'downloads', label: 'Downloads' },
  { name: 'playlists', label: 'Playlists' },
] as const;

type Navigation = Pick<TenantConfig, 'modules' | 'navigation'>;

/** A brand that never heard of a section has it. */
export function isModuleEnabled(config: Pick<TenantConfig, 'modules'>, name: string): boolean {
  return config.modules?.[name] !== false;
}

/** The sections that the brand has, under the names it gives them; none without a brand configuration. */
export function visibleSections(config: Navigation | null): readonly Section[] {
  if (!config) return [];
  return NAVIGABLE_SECTIONS.filter(({ name }) => isModuleEnabled(config, name)).map(({ name, label }) => ({
    name,
    label: config.navigation?.labels?.[name] || label,
  }));
}

/** Where the application opens, and where a sign-in ends. */
export function landingSection(config: Navigation | null): SectionName | 'settings' {
  const sections = visibleSections(config);
  const landing = sections.find(({ name }) => name === config?.navigation?.defaultSection) ?? sections[0];
  return landing?.name ?? 'settings';
}
