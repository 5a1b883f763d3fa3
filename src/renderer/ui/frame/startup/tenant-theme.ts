import { useEffect } from 'react';
import type { TenantFile } from '../../../../shared/tenant/brand-file';
import { useShellApi } from '../../window/shell-api';

type Theme = NonNullable<TenantFile['theme']>;

/** What each colour of the brand is called in the sheets. */
const THEME_PROPERTIES: readonly (readonly [key: keyof Theme, ...properties: string[]])[] = [
  ['primaryColor', '--tenant-primary', '--bs-primary', '--bs-primary-rgb'],
  ['accentColor', '--tenant-accent'],
  ['backgroundColor', '--app-bg-color'],
  ['panelColor', '--app-panel-bg-color'],
  ['secondaryColor', '--tenant-secondary'],
  ['successColor', '--tenant-success'],
  ['warningColor', '--tenant-warning'],
  ['infoColor', '--tenant-info'],
  ['pinkColor', '--tenant-pink'],
  ['destructiveColor', '--tenant-destructive'],
  ['subscriptionColor', '--tenant-subscription'],
];

const HEX = /^#[0-9a-f]{6}$/i;

/** Paints the window in the brand's colours while the shell is mounted; what a brand leaves open keeps the sheets' own. */
export function useTenantTheme(): void {
  const theme = useShellApi().tenant.config?.theme;
  useEffect(() => {
    const root = document.documentElement;
    const written = applyTenantTheme(theme, root);
    return () => {
      for (const property of written) root.style.removeProperty(property);
    };
  }, [theme]);
}

/** Answers the properties that it wrote. */
function applyTenantTheme(theme: Theme | undefined, root: HTMLElement): readonly string[] {
  return THEME_PROPERTIES.flatMap(([key, ...properties]) => {
    const colour = theme?.[key];
    if (typeof colour !== 'string' || !colour || (key === 'primaryColor' && !HEX.test(colour))) return [];
    for (const property of properties) {
      root.style.setProperty(property, property.endsWith('-rgb') ? hexToRgb(colour) : colour);
    }
    return properties;
  });
}

/** "#289fff" as "40, 159, 255" */
const hexToRgb = (hex: string): string => [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)).join(', ');
