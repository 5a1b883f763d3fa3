import { join } from 'node:path';
import { lazyNodeModules, usedIcons, wholeFirstFrame } from './plugins.mjs';
import { root } from './steps.mjs';

const common = { root, configFile: false, logLevel: 'warn', publicDir: false };

/** A program for Node. Native packages stay outside the bundle; many small files inside it would each cost time at every start. */
export const nodeProgram = (entries, outDir, output = {}) => ({
  ...common,
  ssr: { noExternal: ['ws', 'nspell', 'is-buffer'] },
  build: {
    ssr: true,
    outDir: join(root, outDir),
    target: 'node20',
    sourcemap: true,
    emptyOutDir: true,
    rolldownOptions: {
      input: [entries].flat().map((entry) => join(root, entry)),
      output: { entryFileNames: '[name].js', ...output },
    },
  },
});

/** One script that runs in a page before the page's own; it can't import anything. */
export const pageScript = (entry, name, outDir = 'dist/preload') => ({
  ...common,
  build: {
    lib: { entry: join(root, entry), formats: ['iife'], name, fileName: () => `${name}.js` },
    outDir: join(root, outDir),
    target: 'chrome120',
    minify: false,
    emptyOutDir: false,
  },
});

const pages = {
  ...common,
  plugins: [wholeFirstFrame, usedIcons],
  root: join(root, 'src/renderer/ui'),
  base: '/',
  // Pictures that the pages and the prepared slides name by path.
  publicDir: 'public',
  build: {
    outDir: join(root, 'dist/pages'),
    target: 'chrome120',
    emptyOutDir: true,
    // A worklet or a WebAssembly module must stay a file: the audio thread loads it by address.
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    rolldownOptions: {
      input: ['index.html', 'output.html', 'black.html'].map((page) => join(root, 'src/renderer/ui', page)),
    },
  },
};

/** Node loads this form some 10 ms sooner than modules, and the first window waits for it. */
const commonJs = {
  format: 'cjs',
  entryFileNames: '[name].cjs',
  chunkFileNames: '[name].cjs',
  // Node reads a text without accents and signs twice as fast.
  comments: false,
  minify: { compress: false, mangle: false, codegen: { removeWhitespace: false, asciiOnly: true } },
  // A script that runs as it was compiled at an earlier start can't import a package.
  dynamicImportInCjs: false,
};

/** Judges words in a thread of its own, from the dictionaries beside it. */
export const spelling = (outDir = 'dist/spelling') => ({
  ...nodeProgram('src/desktop/os/spelling/worker.ts', outDir, commonJs),
  publicDir: join(root, 'src/desktop/os/spelling/dictionaries'),
});

export const configurations = [
  // The first file loads the other by its name.
  { ...nodeProgram(['src/main/entry.ts', 'src/main/main.ts'], 'dist/main', commonJs), plugins: [lazyNodeModules] },
  spelling(),
  pageScript('src/desktop/page/bridge.ts', 'desktop'),
  pageScript('src/preload/controller.ts', 'controller'),
  pageScript('src/preload/output.ts', 'output'),
  pages,
];
