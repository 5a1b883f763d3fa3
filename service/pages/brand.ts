/// <reference path="../assets.d.ts" />
import inter from '@fontsource-variable/inter/files/inter-latin-wght-normal.woff2?inline';
import type { Routes } from '../http/routes';
import dawn from './dawn.svg?raw';
import icon from './icon.svg?raw';
import { type Markup, markup } from './markup';
import sheet from './pages.css?raw';

/** What every page shares. */
export function pageOf(title: string, name: string, body: Markup): string {
  // `body` is `Markup` and goes in as it stands; `title` and `name` are escaped. The name becomes
  // the body's class, which lets the shared sheet style one page apart from another.
  return markup`<!doctype html>
<html lang="en-GB">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<link rel="icon" href="/brand/icon.svg">
<link rel="stylesheet" href="/brand/pages.css">
</head>
<body class="${name}">
${body}
</body>
</html>`.html;
}

/**
 * `?inline` gives the font as a data URL, so the sheet carries it and it needs no route of its
 * own.
 */
const FONT = `@font-face { font-family: "Inter Variable"; src: url(${inter}); font-weight: 100 900; }`;

/**
 * Gives a handler that ignores the request; its body is fixed when the module loads.
 */
const written = (type: string, body: string) => () => ({ status: 200, headers: { 'content-type': type }, body });

export const brandRoutes: Routes = {
  'GET /brand/icon.svg': written('image/svg+xml', icon),
  'GET /brand/dawn.svg': written('image/svg+xml', dawn),
  'GET /brand/pages.css': written('text/css; charset=utf-8', `${sheet}\n${FONT}`),
};
