import { dirname, join } from 'node:path';

export type BundlePaths = ReturnType<typeof bundlePaths>;

/** Where the application's own files are, from the folder of the main script on. */
export function bundlePaths(mainDir: string) {
  const built = dirname(mainDir);
  const root = dirname(built);
  return {
    packageJson: join(root, 'package.json'),
    packagedTenant: join(root, 'src/renderer/tenant/configs/lumaret.json'),
    activeTenant: join(root, 'src/renderer/tenant/active-config.json'),
    pages: join(built, 'pages'),
    controllerPage: 'index.html',
    controllerBridge: join(built, 'preload/controller.js'),
    /** On macOS alone; outside the packed application, or it couldn't be run. */
    speakerLayoutHelper: join(built, 'native/speaker-layout'),
    outputPage: 'output.html',
    /** What the projector shows of an output whose page has crashed. */
    blackPage: 'black.html',
    outputBridge: join(built, 'preload/output.js'),
  };
}
