/*
 * Starts the output window in the page's `output` element, provided that the bridge has the output
 * role.
 */
import '../../../engine/slide-faces.css';
import { startOutputWindow } from './start-output-window';

const container = document.getElementById('output');
const { playbackApi: api, outputAPI: output } = window;
if (container && api.role === 'output') {
  const extraBuffering = new URLSearchParams(location.search).get('extraBuffering') === '1';
  startOutputWindow({ container, api, output, extraBuffering });
}
