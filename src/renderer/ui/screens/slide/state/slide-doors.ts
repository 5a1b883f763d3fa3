/*
 * Carries out the actions of a slide's panel that reach past its fields: playing the slide,
 * exchanging its media, sound or backdrop, and getting a missing file. The choices open the picker
 * with an errand, and the picker's answer goes on to the playlists store, the forms or the song
 * doors. Most of the way back to the slide is handled by `sendToPicker`; routes that it doesn't
 * wrap select the slide themselves. Playing and recovering work without the picker and tell of
 * trouble in a toast.
 */
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { OVER_PLAYLIST_COPY } from '../../../../../shared/customer-copy/playback';
import { PLAYBACK_REFUSAL_COPY, SLIDE_AUDIO_COPY } from '../../../../../shared/customer-copy/playlists';
import type { FileSource } from '../../../../../shared/files/file-sources';
import { reasonOf } from '../../../../../shared/log';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import type { ServiceMusicSelection } from '../../../../../shared/service-music/selection';
import type { BackgroundValue } from '../../../../../shared/slides/look/background-value';
import { findFile } from '../../../kit/stills/find-file';
import { playSlide } from '../../../window/playback/one-slide-doors';
import type { ShellStore } from '../../../window/state/shell-store';
import { showToast } from '../../../window/toasts/toasts';
import { oneAtATime } from '../../../window/tools/one-at-a-time';
import type { PickerErrand, PlaylistsStore } from '../../playlists/editor';
import { serviceMusicBed } from '../../playlists/service-music';
import { NOTICES } from '../copy';
import { pickBackdrop, sendToPicker } from './errand';
import type { SlideForms } from './slide-forms';
import type { SongDoors } from './song-doors';

/** What a slide's panel can do beyond its fields. Each way out leads back to the slide. */
export interface SlideDoors {
  /** Plays the slide on its own, as it is stored. */
  play(slideId: string): Promise<void>;
  addAudio(row: SlideRow): void;
  changeAudio(row: SlideRow): void;
  changeMedia(row: SlideRow): void;
  changeBackdrop(row: SlideRow, before: BackgroundValue): void;
  /** Gets the slide's file from there. */
  recover(row: SlideRow, source: FileSource): Promise<void>;
}

/**
 * Forms and songs are narrowed to the one method used here, so a test or another caller can supply
 * just that.
 */
export interface SlideDoorPorts {
  readonly api: CorvaneAPI;
  readonly shell: ShellStore;
  readonly playlists: PlaylistsStore;
  readonly forms: Pick<SlideForms, 'setBackdrop'>;
  readonly songs: Pick<SongDoors, 'take'>;
}

export function createSlideDoors({ api, shell, playlists, forms, songs }: SlideDoorPorts): SlideDoors {
  const { ask } = playlists.question;

  // Names the slide as the place to come back to, for each errand below except the backdrop's,
  // which goes through `pickBackdrop`.
  const pick = ({ id }: SlideRow, title: string, errand: PickerErrand) =>
    sendToPicker(playlists, { kind: 'slide', id }, title, errand);

  // `selectAfter` is called before the waiting starts, and the function it returns is used when
  // the work is over. A refused conversion is told in a toast and then also ends at the slide,
  // because the `catch` comes before `show`.
  async function addServiceMusic(slideId: string, pool: ServiceMusicSelection): Promise<void> {
    const show = playlists.selectAfter();
    await playlists
      .convertSlideToGroupEntry(slideId, { ...(await serviceMusicBed(api.store, pool)) })
      .catch(() => showToast('error', SLIDE_AUDIO_COPY.addFailed));
    show(slideId);
  }

  // Asks for this one file first. If that queues nothing, the whole playlist is asked for what it
  // lacks. A failure of either request ends in the same notice, with its reason.
  async function requeue(fileId: string): Promise<void> {
    try {
      const { queuedCount } = await api.playlists.requeueFile(fileId);
      if (queuedCount > 0) showToast('success', NOTICES.queued);
      else await playlists.downloadMissing();
    } catch (failure) {
      showToast('error', `${NOTICES.downloadFailed}${reasonOf(failure)}`);
    }
  }

  return {
    play: oneAtATime(async (slideId: string) => {
      // The slide is played as stored, so edits still waiting must be written first; otherwise the
      // old version would be heard or seen.
      await playlists.flushSlideEdits();
      const { outcome, answer } = await playSlide(slideId, {
        api,
        shell,
        ask: () => ask({ ...OVER_PLAYLIST_COPY.single, destructive: true }),
      });
      // Only a refusal gets a notice, with the answer's own reason if it has one.
      if (outcome === 'refused') showToast('warning', answer.error ?? PLAYBACK_REFUSAL_COPY.cannotPlay);
    }),
    addAudio(row) {
      pick(row, 'Choose Audio', {
        types: ['audio'],
        // The check also narrows the type: other kinds of item are ignored.
        onSelect: (item) => item.type === 'audio' && void playlists.addAudio(row.id, item),
        // `sendToPicker` wraps `onSelect` only, so this route returns to the slide through `show`
        // in `addServiceMusic`.
        onServiceMusic: (selection) => void addServiceMusic(row.id, selection),
        // Takes the place of the default `onClose`, so closing this picker doesn't select the
        // slide.
        onClose: () => undefined,
      });
    },
    changeAudio(row) {
      pick(row, 'Choose Audio', {
        types: ['audio'],
        onSelect: (item) => item.type === 'audio' && void playlists.changeMedia(row.id, item),
      });
    },
    changeMedia(row) {
      // A song may stand only where the slide is in no group and has no service role. Inside a
      // group, audio isn't offered either.
      const takesSong = row.group_id === null && row.service_role === null;
      pick(row, 'Choose Replacement', {
        types: row.group_id === null ? ['image', 'video', 'audio', 'color'] : ['image', 'video', 'color'],
        opensDownloads: row.slide_type === 'song',
        // A colour is passed on by its value alone, and a choice without one changes nothing.
        onSelect(item) {
          if (item.type !== 'color') void playlists.changeMedia(row.id, item);
          else if (item.colour) void playlists.changeMedia(row.id, { colour: item.colour });
        },
        ...(takesSong && {
          // Selects the slide by hand, as `sendToPicker` does this for `onSelect` only, and does
          // it before the song is taken.
          onSong(fileId, arrangementId) {
            playlists.select({ kind: 'slide', id: row.id });
            void songs.take(row.id, fileId, arrangementId);
          },
        }),
      });
    },
    changeBackdrop(row, before) {
      const from = { kind: 'slide', id: row.id } as const;
      // Goes through the forms and not straight to the store, and takes along the words that a
      // colour was chosen with. `before` is the backdrop being replaced, from which a file choice
      // is built.
      pickBackdrop(playlists, from, before, (backdrop, words) => forms.setBackdrop(row, backdrop, words));
    },
    async recover({ file_id: fileId }, source) {
      // A slide may wait for a file that this computer doesn't know yet: the whole playlist is asked for what it lacks.
      if (source === 'account' || !fileId) return playlists.downloadMissing();
      // The store is asked for the file again. For any other source the file is looked for with
      // `findFile`, and the editor is read again only if that succeeds.
      if (source === 'store') await requeue(fileId);
      else if (await findFile(fileId, { userMedia: api.userMedia, ask })) await playlists.refreshEditor();
    },
  };
}
