/*
 * Checks that the pictures named by the service-music themes and by the brand's config exist among
 * the renderer's public files, since a path built from strings would otherwise break only when
 * shown.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { packagedImage } from './packaged-image';
import { artworkImage, THEMES } from './service-music/selection';

it('every picture that service music and the brand name ships with the pages', () => {
  const renderer = join(import.meta.dirname, '../renderer');
  const { brand } = JSON.parse(readFileSync(join(renderer, 'tenant/configs/lumaret.json'), 'utf8'));
  const named = [
    ...THEMES.flatMap((theme) => [artworkImage({ theme }), artworkImage({ theme, christmas: true })]),
    `${brand.loginLogo}.png`,
    `${brand.subscribeLogo}.png`,
    `${brand.assetBundle}-login-bg.jpeg`,
  ];
  // Paths come back relative to `ui/public`; the leading slash gives them the form that
  // `packagedImage` returns.
  const shipped = readdirSync(join(renderer, 'ui/public'), { recursive: true }).map((path) => `/${path}`);
  expect(shipped).toEqual(expect.arrayContaining(named.map(packagedImage)));
});
