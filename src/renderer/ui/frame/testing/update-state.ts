import type { UpdateState } from '../../../../shared/ipc/update';

/** An update from 3.0.0 to 3.1.0 that nobody has asked for yet. */
export const updateState = (more: Partial<UpdateState> = {}): UpdateState => ({
  state: 'up-to-date',
  currentVersion: '3.0.0',
  latestVersion: '3.1.0',
  minimumVersion: '3.1.0',
  releaseNotes: null,
  releaseDate: null,
  downloadUrl: null,
  downloadProgress: null,
  updateDownloaded: false,
  lastError: null,
  cannotUpdateInPlace: false,
  osFloor: null,
  whatsNew: null,
  ...more,
});
