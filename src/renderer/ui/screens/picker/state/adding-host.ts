/*
 * Turns each choice in the picker into a slide of one playlist, fixed when the host is made.
 * Files, stock media, colours and songs run through add(), which does the work, refreshes the
 * editor, leaves the picker and reports failure as false, so that success is told only afterwards.
 * The place is worked out by target() shortly before storing, not when the picker opens. Music
 * takes a path of its own, because it needs two writes and has to undo the first when the second
 * fails.
 */
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { type Log, reasonOf } from '../../../../../shared/log';
import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import { normaliseSlide } from '../../../../../shared/playlists/editor/slide-row';
import type { LegacySlideRow } from '../../../../../shared/playlists/playlist-rows';
import { defaultEntryTitle } from '../../../../../shared/service-music/entry-title';
import type { ServiceMusicSelection } from '../../../../../shared/service-music/selection';
import { slideshowConfig } from '../../../../../shared/slides/slideshow/healed-settings';
import { showToast } from '../../../window/toasts/toasts';
import {
  type InsertPlace,
  type InsertTarget,
  insertTarget,
  type PickerRequest,
  type PlaylistsStore,
} from '../../playlists/editor';
import { serviceMusicBed } from '../../playlists/service-music';
import { downloading, filesAdded, NOTICES } from '../copy';
import type { StockItem } from '../facts/stock/stock-folders';
import { endDraft } from './drafts';
import type { ChosenColour, PickerHost } from './host';
import type { ServiceMusic } from './service-music';

export interface AddingPorts {
  readonly api: Pick<CorvaneAPI, 'playlists' | 'downloadManager' | 'store'>;
  readonly playlists: PlaylistsStore;
  readonly music: Pick<ServiceMusic, 'download'>;
  readonly log: Pick<Log, 'warn'>;
  readonly request: PickerRequest;
  readonly playlistId: string;
  readonly place: InsertPlace;
}

/** Whatever is chosen becomes a slide at once, also while its file is still on its way. */
export function createAddingHost(ports: AddingPorts): PickerHost {
  const { api, playlists, music, log, request, playlistId, place } = ports;
  const inSlideshow = place.kind === 'slideshow';

  /** Asked just before a slide is stored: others have come and gone since the picker was opened. */
  async function target(): Promise<InsertTarget> {
    // The editor's slides serve only while this playlist is the one open; otherwise the stored
    // ones are read. A playlist that is not found counts as empty.
    const { playlist, slides } = playlists.getState();
    if (playlist?.id === playlistId) return insertTarget(slides, place);
    const stored = await api.playlists.getWithSlides(playlistId);
    return insertTarget(stored?.slides.map(normaliseSlide) ?? [], place);
  }

  /** The place is where the picker was opened from: a slideshow's panel, or the running order. */
  function leave(): void {
    // Compared by identity: if the picker was closed or opened anew while something was being
    // stored, the late finish must not close or change what is there now.
    if (playlists.getState().picker !== request) return;
    if (place.kind === 'slideshow') playlists.select({ kind: 'slide', id: place.slideshowId });
    else playlists.closePicker();
  }

  async function finish(): Promise<void> {
    // The refresh comes first, so the new slide is already in the editor when the picker gives
    // way.
    await playlists.refreshEditor();
    leave();
  }

  /** What has been added before a failure stays, and is shown. */
  async function add(work: () => Promise<unknown>, failure: string): Promise<boolean> {
    // A failure ends here as a log entry, a toast and false; callers test the result and need no
    // catch of their own.
    try {
      await work();
      await finish();
      return true;
    } catch (error) {
      tellFailed(failure, error);
      return false;
    }
  }

  function tellFailed(message: string, error: unknown): void {
    log.warn('playlists.picker.add-failed', { message, reason: reasonOf(error) });
    showToast('error', message);
  }

  async function addFiles(fileIds: readonly string[]): Promise<void> {
    const { position, groupId, serviceRole } = await target();
    // The slide after the service is the last of them; the others go before it by themselves.
    const order = serviceRole === 'post' ? [...fileIds.slice(-1), ...fileIds.slice(0, -1)] : fileIds;
    // The row stored last. While it is null nothing has been added, which decides both who gets
    // the service role and whether a failure still needs a refresh.
    let last: LegacySlideRow | null = null;
    try {
      for (const fileId of order) {
        // Counts on from where the last slide was really stored: files put at 1 go to 1, 2 and 3.
        // Before the service the first has no position, so its answer gives the start: stored at
        // 7, the next goes to 8. Elsewhere a null position stays null for each file.
        const follows = last && (position !== null || serviceRole === 'pre') ? last.position + 1 : position;
        // Only the first slide stored gets the role; the others are placed around it.
        const options = { serviceRole: last ? null : serviceRole };
        last = await api.playlists.addSlide({ playlistId, fileId, position: follows, groupId, options });
      }
    } catch (error) {
      // Shows what was stored and leaves the picker before the error goes on to add(), which tells
      // it. With nothing stored, the picker stays open.
      if (last) await finish();
      throw error;
    }
  }

  /** Music alone: a slideshow without slides. */
  async function addMusic(selection: ServiceMusicSelection): Promise<void> {
    // Obtained before the first wait, and called with the new id only once the refreshed editor
    // knows the slideshow.
    const show = playlists.selectAfter();
    const { position, serviceRole } = await target();
    const { cards } = runningOrder(playlists.getState().slides);
    const last = cards.at(-1);
    const isFirst = position === 0 || !last;
    // A null position means the end. With the last card at 1, position 2 is last but position 1 is
    // not, since that card would move behind it. In an empty playlist the music is both first and
    // last.
    const isLast = position === null || !last || position > last.position;
    const title = defaultEntryTitle({ role: serviceRole, isFirst, isLast });
    const made = await api.playlists.addSlideshow({ playlistId, data: { title, position }, options: { serviceRole } });
    try {
      const settings = slideshowConfig({ group_config: made.group_config });
      // Spread over the existing settings, so that only the audio of the background changes and
      // the rest is written back as it was.
      const background = { ...settings.background, audio: await serviceMusicBed(api.store, selection) };
      const group_config = JSON.stringify({ ...settings, background });
      await api.playlists.updateSlide({ slideId: made.id, data: { group_config } });
    } catch (error) {
      // Half of it would play silence.
      await api.playlists.deleteSlide(made.id).catch(() => undefined);
      throw error;
    }
    // Started only when the slideshow is complete, and not waited for: the slideshow is shown
    // while its music is still being fetched.
    void music.download(selection);
    await playlists.refreshEditor();
    show(made.id);
  }

  return {
    title: request.title ?? null,
    types: inSlideshow ? ['image', 'video', 'color'] : null,
    sources: null,
    opensDownloads: false,
    addsSlides: true,
    allowText: true,
    inSlideshow,
    serviceMusicSelection: null,
    async takeFiles(files) {
      const work = () => addFiles(files.map(({ fileId }) => fileId));
      if (!(await add(work, NOTICES.addFailed))) return;
      showToast('success', files.length === 1 ? NOTICES.added : filesAdded(files.length, inSlideshow));
    },
    async takeStock({ fileId, title, told }: StockItem) {
      // Set inside the work and read after it, as add() passes on only whether the work succeeded.
      let isHere = false;
      const work = async () => {
        // Queued before the slide is added, so a refused download leaves no slide behind.
        isHere = (await api.downloadManager.queueStockDownload(told)).alreadyDownloaded ?? false;
        await addFiles([fileId]);
      };
      if (!(await add(work, NOTICES.stockFailed))) return;
      if (isHere) showToast('success', NOTICES.stockAdded);
      else showToast('info', downloading(title), { raw: true });
    },
    async takeColour({ colour, text, draft, seconds }: ChosenColour) {
      const isAdded = await add(async () => {
        const { position, groupId, serviceRole } = await target();
        // The text fields come last and win over fields of the same name; without text, nothing is
        // added.
        const data = { color: colour, duration: seconds, position, group_id: groupId, ...text };
        const { id } = await api.playlists.addBackgroundSlide({ playlistId, data, options: { serviceRole } });
        // A new one waits for the operator, whatever its length.
        if (seconds !== null) await api.playlists.updateSlide({ slideId: id, data: { hold_until_advanced: 0 } });
      }, NOTICES.addFailed);
      // The draft ends only when the slide is stored, so a failure does not cost the operator what
      // was typed.
      if (isAdded && text) endDraft(draft);
    },
    // A song has a place of its own in the order, also before or after the service.
    ...(!inSlideshow && {
      async takeSong(fileId: string, arrangementId: string) {
        await add(async () => {
          // Before the service target() gives a role and no position, but a song is stored without
          // a role, so it is put at 0 outright.
          const position = place.kind === 'pre' ? 0 : (await target()).position;
          await api.playlists.addSongSlide({ playlistId, fileId, arrangementId, position });
        }, NOTICES.addFailed);
      },
    }),
    ...(!inSlideshow && {
      // Does not go through add(), as addMusic refreshes and selects by itself; its errors are
      // caught here and told in the same way.
      takeMusic: (selection: ServiceMusicSelection) =>
        addMusic(selection).catch((error) => tellFailed(NOTICES.musicFailed, error)),
      takeSlideshow: playlists.createSlideshow,
    }),
    mediaChanged: () => void playlists.refreshEditor(),
    close: leave,
  };
}
