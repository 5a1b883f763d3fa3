import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './steps.mjs';

/**
 * Node takes up to 4 ms to load one of its own modules, and the first window waits for all that are loaded before the
 * browser starts. So each is loaded where it is first used.
 */
export const lazyNodeModules = {
  name: 'lazy-node-modules',
  renderChunk(code) {
    const names = [];
    const declared = code.replace(/^let (node_\w+) = require\("(node:[\w/]+)"\);$/gm, (statement, name, module) => {
      // One that is imported whole is wrapped at once.
      if (code.includes(`\n${name} = `)) return statement;
      names.push(name);
      return `let ${name}$; const ${name} = () => ${name}$ ??= require("${module}");`;
    });
    if (names.length === 0) return null;
    const uses = new RegExp(`(?<!(?:let|const) )\\b(${names.join('|')})\\b(?!\\$)`, 'g');
    return { code: declared.replace(uses, '($1())'), map: null };
  },
};

/** The first frame waits for the controls' script, which has something to show at once. The build drops the attribute from a page. */
export const wholeFirstFrame = {
  name: 'whole-first-frame',
  transformIndexHtml: {
    order: 'post',
    handler: (html, { filename }) =>
      filename.endsWith('index.html') ? html.replace('<script type="module"', '$& blocking="render"') : html,
  },
};

/** Of two thousand icons, the sheet keeps those whose names stand somewhere in the pages' own code. */
export const usedIcons = {
  name: 'used-icons',
  transform: {
    filter: { id: /fontawesome\.css$/ },
    handler: (sheet) => withIconsOf(pagesCode(), sheet),
  },
};

export function withIconsOf(code, sheet) {
  const words = new Set(code.replaceAll('fa-', ' ').match(/[a-z0-9]+(?:-[a-z0-9]+)*/g));
  // Older names of an icon stand before the same rule.
  const ofOneIcon = /(?:\.fa-[\w-]+,\s*)*\.fa-[\w-]+ \{\s*--fa:[^}]*\}\s*/g;
  const isUsed = (rule) => [...rule.matchAll(/\.fa-([\w-]+)/g)].some(([, name]) => words.has(name));
  return sheet.replace(ofOneIcon, (rule) => (isUsed(rule) ? rule : ''));
}

function pagesCode() {
  const files = ['src/engine', 'src/renderer/ui', 'src/shared'].flatMap((folder) =>
    readdirSync(join(root, folder), { recursive: true }).map((file) => join(root, folder, file)),
  );
  const scripts = files.filter((file) => /\.tsx?$/.test(file));
  return scripts.map((file) => readFileSync(file, 'utf8')).join('\n');
}
