/*
 * Runs the pages against real files in a temporary folder, and checks status, caching and the
 * preload header for a page, its repeated request, a script and a missing file.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createPages } from './pages';

const folder = mkdtempSync(join(tmpdir(), 'pages-'));
afterAll(() => rmSync(folder, { recursive: true }));

// The style sheet is never written to disk and is still named, since the header comes from the
// page's text alone. The icon is left out because it doesn't lie under `/assets/`.
test('a page names what it loads before it is read, also when the browser has it already', async () => {
  mkdirSync(join(folder, 'assets'));
  writeFileSync(join(folder, 'assets/index.js'), '');
  writeFileSync(
    join(folder, 'index.html'),
    `<link rel="icon" href="/images/logo.png" />
     <script type="module" crossorigin src="/assets/index.js"></script>
     <link rel="stylesheet" crossorigin href="/assets/index.css">`,
  );
  const pages = createPages(folder);
  const page = await pages.respond('/index.html', {});
  const link =
    '</assets/index.js>; rel=preload; as=script; crossorigin, </assets/index.css>; rel=preload; as=style; crossorigin';
  expect(page).toMatchObject({ status: 200, headers: { link, 'cache-control': 'no-cache' } });

  // Sending back the etag gives a 304, which still carries the header: pages add it for every
  // status below 400.
  const again = await pages.respond('/index.html', { 'if-none-match': page.headers.etag ?? '' });
  expect(again).toMatchObject({ status: 304, headers: { link } });
  const script = await pages.respond('/assets/index.js', {});
  expect(script.headers).toMatchObject({ 'cache-control': expect.stringContaining('immutable') });
  expect(script.headers.link).toBeUndefined();
  expect(await pages.respond('/none.html', {})).toMatchObject({ status: 404 });
});
