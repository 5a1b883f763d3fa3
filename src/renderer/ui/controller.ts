/*
 * Starts the controller page: logging first, then the brand's name and colours, then the live
 * stage.
 */
import './controller.css';
import './slide-faces.css';
import { startLiveStage } from './live-stage/live-stage';
import { installRendererConsoleMirror } from './log/console-mirror';
import { createRendererLog } from './log/renderer-log';

const { diagnostics, store, tenant } = window.corvaneAPI;
const log = createRendererLog(diagnostics);
installRendererConsoleMirror({ console, log, target: window });

const name = document.querySelector('main');
// Without a brand configuration the page keeps its own text and colours; each missing theme colour
// is skipped by itself.
if (tenant.config && name) {
  name.textContent = tenant.config.app.appName;
  const { backgroundColor, primaryColor } = tenant.config.theme ?? {};
  if (backgroundColor) document.body.style.setProperty('--brand-background', backgroundColor);
  if (primaryColor) document.body.style.setProperty('--brand-primary', primaryColor);
}

const container = document.getElementById('live-stage');
const { playbackApi: api } = window;
// The role check also narrows the union type of playbackApi to the controller's.
if (container && api.role === 'controller') void startLiveStage({ container, api, getSetting: store.get, log });
