// Builds the application into dist/: the main process, the script of each window's bridge, and the pages.
import { step } from './support/steps.mjs';

const bundles = ['scripts/build.mjs', 'scripts/support/bundles.mjs', 'scripts/support/plugins.mjs'];
const reads = ['src', 'package.json', 'package-lock.json', 'tsconfig.base.json', ...bundles];
const makes = ['dist/main', 'dist/preload', 'dist/pages', 'dist/spelling'];

export const buildApplication = () =>
  step('build', { reads, makes }, async () => {
    // A test may be what starts this; it still gets the application as customers do.
    process.env.NODE_ENV = 'production';
    const { build } = await import('vite');
    const { configurations } = await import('./support/bundles.mjs');
    await Promise.all(configurations.map((configuration) => build(configuration)));
  });

if (import.meta.url === `file://${process.argv[1]}`) await buildApplication();
