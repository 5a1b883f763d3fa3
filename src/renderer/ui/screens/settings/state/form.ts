/*
 * Joins the settings form to what has to follow a change. `keepSettings` loads and stores the
 * fields, with this store as what the controls show, and calls `onStored` after a write that
 * succeeded. From there a pad's level goes to the playback service, the choice of displays is
 * applied, and a choice of downloads may lead to a question about the songs already here.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { SongDownloads } from '../../../../../shared/settings/song-downloads';
import type { DisplayModePort } from '../../../window/ports/display-mode-port';
import type { ShellApi } from '../../../window/shell-api';
import { latest } from '../../../window/tools/latest';
import type { Question } from '../../../window/tools/question';
import { songDownloadsQuestion } from '../facts/questions';
import { SETTINGS_FIELDS, type SettingsForm, settingOf } from '../facts/settings-form';
import { type KeptSettings, keepSettings, tellNotSaved } from './keep-settings';

/** What the pages' controls show and change; `settingOf` reads it. */
export interface FormStore extends StoreApi<Partial<SettingsForm>>, KeptSettings<SettingsForm> {}

export interface FormPorts {
  readonly api: Pick<ShellApi, 'store' | 'playback' | 'fullMix'>;
  readonly displayMode: Pick<DisplayModePort, 'apply'>;
  readonly question: Question;
}

export function createFormStore({ api, displayMode, question }: FormPorts): FormStore {
  // Starts empty: a setting that hasn't been read is absent.
  const store = createStore<Partial<SettingsForm>>(() => ({}));
  const askOffer = latest();

  /** The songs already here can follow the choice; the main process says how many would. */
  async function offerSongs(to: SongDownloads): Promise<void> {
    const isOpen = askOffer();
    // A failed lookup counts as no offer; the choice itself is stored already.
    const offer = await api.fullMix.getOffer(to).catch(() => null);
    // `isOpen` is checked before asking, so a slow answer for an earlier choice can't put its
    // question over the later one.
    if (!offer || !isOpen() || !(await question.ask(songDownloadsQuestion(to, offer)))) return;
    await api.fullMix.takeOffer(to).catch(tellNotSaved);
  }

  /** A service that runs already follows. */
  function onStored(name: keyof SettingsForm): void {
    const form = store.getState();
    if (name === 'songDownloads') void offerSongs(settingOf(form, name));
    if (name === 'forceDualOutput') void displayMode.apply();
    // Leaves the two pad levels, and narrows the type for the line below: 'talkPadLevel' at 40
    // becomes `{ purpose: 'talk', level: 40 }`.
    if (name !== 'talkPadLevel' && name !== 'linkPadLevel') return;
    const pad = { purpose: name === 'talkPadLevel' ? 'talk' : 'link', level: settingOf(form, name) } as const;
    // What is stored counts from the next service on.
    api.playback.setPadLevel(pad).catch(() => undefined);
  }

  return {
    ...store,
    ...keepSettings({
      store: api.store,
      fields: SETTINGS_FIELDS,
      shown: { get: store.getState, set: (form) => store.setState(form) },
      onStored,
    }),
  };
}
