/*
 * Keeps the list of the operator's files in a store and carries out what is done to them.
 * Importing and dropping meet in take, which reads the list anew and hands fitting files to the
 * picker's host, the same way a single choice goes. Renaming and removing alter the rows in the
 * store without another reading, while finding reads the list again. The host is told through
 * mediaChanged where slides may be concerned. Finding and removing ask the operator through the
 * same question.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { myMediaRemoved, myMediaRemovePrompt } from '../../../../../shared/customer-copy/files';
import type { DownloadedFile } from '../../../../../shared/files/file-row';
import type { LegacyFileRow } from '../../../../../shared/ipc/user-media';
import type { Log } from '../../../../../shared/log';
import { counted } from '../../../../../shared/words/counted';
import { registerDrop } from '../../../kit/drops/register-drop';
import { tellRefused } from '../../../kit/drops/tell-refused';
import { findFile } from '../../../kit/stills/find-file';
import { tellWhatWontPlay } from '../../../kit/stills/try-files';
import { showToast } from '../../../window/toasts/toasts';
import { latest } from '../../../window/tools/latest';
import { createQuestion, type Question } from '../../../window/tools/question';
import type { PickedMedia } from '../../playlists/editor';
import { type MediaView, mediaKind, mediaName, readMediaView } from '../facts/media/my-media';
import { isSuitable } from '../facts/stock/suitable';
import type { Picker } from './picker';

export interface MyMediaState {
  /** The latest first; null until they have been read. */
  readonly media: readonly LegacyFileRow[] | null;
  readonly view: MediaView;
  /** Endings of the files that can be brought in. */
  readonly extensions: readonly string[];
  /** The one that is being named. */
  readonly namingId: string | null;
}

/** The operator's own files: brought in, named, found again, taken out, and chosen. */
export interface MyMedia {
  readonly state: StoreApi<MyMediaState>;
  readonly question: Question;
  load(): Promise<void>;
  show(view: MediaView): void;
  choose(media: LegacyFileRow): Promise<void>;
  importFiles(): Promise<void>;
  drop(files: readonly File[]): Promise<void>;
  name(fileId: string | null): void;
  /** Answers whether it is done: a refusal leaves what was typed in its field. */
  rename(media: LegacyFileRow, typed: string): Promise<boolean>;
  find(media: LegacyFileRow): Promise<void>;
  remove(media: LegacyFileRow): Promise<void>;
}

export interface MyMediaPorts {
  readonly api: Pick<CorvaneAPI, 'userMedia' | 'store'>;
  readonly picker: Picker;
  readonly log: Pick<Log, 'warn'>;
}

const VIEW_KEY = 'slidePickerUserMediaView';

export function createMyMedia({ api, picker, log }: MyMediaPorts): MyMedia {
  const { userMedia, store: settings } = api;
  const { host } = picker;
  const question = createQuestion();
  const ask = latest();
  const state = createStore<MyMediaState>(() => ({ media: null, view: 'list', extensions: [], namingId: null }));
  const { getState, setState } = state;
  let isFinding = false;

  // A failed reading keeps the rows that are there; if there were none yet, the list becomes
  // empty, so it doesn't stay null.
  const readList = async () => setState({ media: await userMedia.list().catch(() => getState().media ?? []) });

  const chosen = (media: DownloadedFile): PickedMedia => ({
    fileId: media.file_id,
    title: mediaName(media),
    type: mediaKind(media),
  });

  /** Whoever brings a file in here wants it where the picker was opened from. */
  async function take(files: readonly DownloadedFile[]): Promise<void> {
    if (files.length === 0) return;
    // Not awaited, so the check holds up neither the list nor the choice. The list is read a
    // second time when it is through.
    void tellWhatWontPlay(files).then(readList);
    await readList();
    // Of three files of which two suit, those two are handed over. If none does, the picker stays
    // as it is and the toast counts all three.
    const fitting = files.map(chosen).filter(({ type }) => isSuitable(host.types, type));
    if (fitting.length > 0) await picker.take(() => host.takeFiles(fitting));
    else showToast('success', `${counted(files.length, 'file')} imported to My Media`);
  }

  return {
    state,
    question,
    async load() {
      const [extensions, view] = await Promise.all([
        userMedia.allowedExtensions().catch(() => []),
        settings.get(VIEW_KEY).catch(() => null),
        readList(),
      ]);
      // The list is in the store as soon as it has been read; view and endings follow when all
      // three answers are there.
      setState({ extensions, view: readMediaView(view) });
    },
    show(view) {
      setState({ view });
      // It shows this time all the same.
      settings.set(VIEW_KEY, view).catch(() => undefined);
    },
    choose: (media) => picker.take(() => host.takeFiles([chosen(media)])),
    async importFiles() {
      const report = await userMedia.import().catch(() => null);
      // Null stands for a failed call and is told; a dialog that was cancelled ends silently.
      // Files that were refused don't keep the registered ones from going on.
      if (!report) return void showToast('error', 'Failed to import files');
      if (report.canceled) return;
      tellRefused(report.errors);
      await take(report.registered);
    },
    async drop(dropped) {
      try {
        await take(await registerDrop({ userMedia, log }, dropped));
      } catch {
        showToast('error', 'Failed to import the dropped files');
      }
    },
    name: (namingId) => setState({ namingId }),
    async rename(media, typed) {
      // An unchanged name asks for nothing and still answers true, so the field closes.
      if (typed !== mediaName(media)) {
        const named = await userMedia.setTitle(media.file_id, typed).catch(() => null);
        if (!named) {
          showToast('error', 'Failed to rename the file');
          return false;
        }
        // The row that came back takes the place of the old one, at the same position. A list that
        // was never read stays null.
        setState({ media: getState().media?.map((one) => (one.file_id === named.file_id ? named : one)) ?? null });
        host.mediaChanged();
      }
      // Another may be named by now.
      if (getState().namingId === media.file_id) setState({ namingId: null });
      return true;
    },
    async find({ file_id }) {
      // One search at a time; a second press is ignored until the first has ended, also when that
      // one fails.
      if (isFinding) return;
      isFinding = true;
      const isFound = await findFile(file_id, { userMedia, ask: question.ask }).finally(() => {
        isFinding = false;
      });
      if (!isFound) return;
      await readList();
      host.mediaChanged();
    },
    async remove(media) {
      const isOpen = ask();
      // If this can't be told, the row's own mark decides.
      const isOnlyCopy = await userMedia.isOnlyCopy(media.file_id).catch(() => media.saved_in_app);
      // Another removal was begun while this one waited: only the later goes on to ask.
      if (!isOpen()) return;
      // Picks the wording of the prompt: 'copy' when another copy exists, 'only-copy' when this is
      // the last but an original path is known, 'fetched' when there is no such path either.
      const deleted = !isOnlyCopy ? 'copy' : media.original_path ? 'only-copy' : 'fetched';
      if (!(await question.ask(myMediaRemovePrompt(mediaName(media), deleted)))) return;
      const report = await userMedia.remove(media.file_id).catch(() => null);
      if (!report) return void showToast('error', 'Failed to remove the file');
      // Taken from the list as it is now, since it may have been read anew while the operator was
      // thinking.
      const rest = getState().media?.filter(({ file_id }) => file_id !== media.file_id) ?? [];
      setState({ media: rest });
      // The next file would come into a list that shows none.
      if (rest.length === 0) picker.search('');
      // With 0 slides affected this is a plain success and the host hears nothing; from 1 on it is
      // a warning and the host is told.
      showToast(report.slidesAffected > 0 ? 'warning' : 'success', myMediaRemoved(report.slidesAffected));
      if (report.slidesAffected > 0) host.mediaChanged();
    },
  };
}
