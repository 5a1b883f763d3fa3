import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { attempt } from '../../shared/values/attempt';
import './kit/look/look';
import './slide-faces.css';
import { AppRoot, getApi } from './frame/app-root';
import { installRendererConsoleMirror } from './log/console-mirror';
import { createRendererLog, isPackagedPage, silentRendererLog } from './log/renderer-log';
import { screens } from './screens';

// Before any view exists: what fails while the first one is made is told, too.
const log = attempt(() => createRendererLog(getApi()), silentRendererLog);
installRendererConsoleMirror({
  console,
  log,
  target: window,
  isPackaged: attempt(() => isPackagedPage(getApi()), false),
});

const root = document.getElementById('root');
if (root) mount(root);

/** Draws the window's content; answers what takes it away again. */
export function mount(container: HTMLElement): () => void {
  const view = createRoot(container);
  view.render(
    <StrictMode>
      <AppRoot screens={screens} />
    </StrictMode>,
  );
  return () => view.unmount();
}
