import { StrictMode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { attempt } from '../../shared/values/attempt';
import './kit/look/look';
import '../../engine/slide-faces.css';
import { AppRoot, getApi } from './frame/app-root';
import { makeSmallPictures } from './frame/startup/small-pictures';
import { installRendererConsoleMirror } from './log/console-mirror';
import { createRendererLog, isPackagedPage, silentRendererLog } from './log/renderer-log';
import { loadOtherScreens, screens } from './screens/screens';
import { guardWindow } from './window/leaving/leaving';

// Before any view exists: what fails while the first one is made is told, too.
const log = attempt(() => createRendererLog(getApi()), silentRendererLog);
installRendererConsoleMirror({
  console,
  log,
  target: window,
  isPackaged: () => attempt(() => isPackagedPage(getApi()), false),
});

/** The first screen has its data by then; another one that is opened sooner comes at once. */
const REST_AFTER_MS = 500;
const loadRest = () => Promise.all([import('@fontsource-variable/inter/opsz.css'), loadOtherScreens()]);

attempt(() => guardWindow(getApi()), undefined);
attempt(() => void makeSmallPictures(getApi()), undefined);

const root = document.getElementById('root');
if (root) mount(root);
setTimeout(() => requestIdleCallback(loadRest), REST_AFTER_MS);

/** Draws the window's content; answers what takes it away again. */
export function mount(container: HTMLElement): () => void {
  const view = createRoot(container);
  // In one go with what the views ask as they begin: answers that are there already are in the first frame.
  flushSync(() =>
    view.render(
      <StrictMode>
        <AppRoot screens={screens} />
      </StrictMode>,
    ),
  );
  return () => view.unmount();
}
