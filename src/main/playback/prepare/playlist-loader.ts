import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { read, type SongContentToWrite, type SongSlideContent, write } from '../../../shared/songs/slide/song-slot';
import { isObject } from '../../../shared/values/json';
import { readId } from '../../utils/read-id';
import type { PreparedPlaylist } from '../session/ports/start';
import type { KeptCopy, NamedFile } from './files';
import { prepareSlideData } from './prepare-slide';
import type { SongSource } from './songs/song-source';
import { standaloneSongRow } from './songs/standalone-song';
import { namedFileIds } from './stored/backdrop';
import type { Preparation, PrepareSlideInput, StoredSlide } from './stored/slide-input';
import type { StoredTransition } from './stored/transition';

/**
 * The stored playlists and slides as a service plays them, read anew at every call: what is stored is what plays. An id
 * comes as a window sent it, and null answers one that nothing has.
 */
export interface PlaylistLoader {
  loadPlaylist(playlistId: unknown): PreparedPlaylist | null;
  /** Takes the playlist's id, or the playlist itself, of which only the id is read. */
  prepareLivePlaylist(playlist: unknown): PreparedPlaylist | null;
  /** The slide as it stands in its playlist. */
  prepareOneSlide(slideId: unknown): PreparedSlide | null;
  /** A song slide as an edit that isn't stored would make it. */
  prepareSongPreview(slideId: unknown, edited: Partial<SongSlideContent>): PreparedSlide | null;
  /** A song without a playlist, under an id that no stored slide has. */
  prepareStandaloneSong(content: SongContentToWrite, slideId: string): PreparedSlide;
}

export interface PlaylistLoaderPorts {
  readonly playlists: StoredPlaylists;
  readonly files: { getNamedFiles(fileIds: readonly string[]): ReadonlyMap<string, NamedFile> };
  readonly keptCopy: KeptCopy;
  /** One for each load. */
  readonly songSource: () => SongSource;
  readonly licenceLine: () => string | null;
  /** The brand's logo in the credits of songs. */
  readonly creditsLogo: string | null;
  /** How this computer shows and plays songs. */
  readonly songSettings: () => Pick<Preparation, 'lyrics' | 'songDownloads'>;
  /** In which the signed-in customer reads. */
  readonly lyricSpelling: () => Preparation['lyricSpelling'];
}

export interface StoredPlaylists {
  getById(playlistId: string): Omit<PreparedPlaylist, 'slides'> | null;
  getTransitionsByPlaylist(playlistId: string): readonly StoredTransition[];
  getSlidesWithFiles(playlistId: string): readonly StoredSlide[];
  getSlide(slideId: string): { readonly playlistId: string } | null;
}

export function createPlaylistLoader(ports: PlaylistLoaderPorts): PlaylistLoader {
  const { playlists, files } = ports;

  function preparationOf(slides: readonly StoredSlide[]): Preparation {
    const songFor = ports.songSource();
    const named = files.getNamedFiles(slides.flatMap((slide) => namedFileIds(slide.layers, songFor)));
    return {
      fileOf: (fileId) => named.get(fileId) ?? null,
      keptCopy: ports.keptCopy,
      songFor,
      licenceLine: ports.licenceLine(),
      creditsLogo: ports.creditsLogo,
      ...ports.songSettings(),
      lyricSpelling: ports.lyricSpelling(),
    };
  }

  function inputsOf(playlistId: string): PrepareSlideInput[] {
    const transitions = new Map(playlists.getTransitionsByPlaylist(playlistId).map((row) => [row.fromSlideId, row]));
    const slides = playlists.getSlidesWithFiles(playlistId);
    const childCounts = new Map<string, number>();
    for (const { groupId } of slides) if (groupId) childCounts.set(groupId, (childCounts.get(groupId) ?? 0) + 1);
    return slides.map((slide, index) => ({
      slide,
      index,
      transition: transitions.get(slide.id) ?? null,
      childCount: childCounts.get(slide.id) ?? 0,
    }));
  }

  function loadPlaylist(raw: unknown): PreparedPlaylist | null {
    const playlistId = readId(raw);
    const playlist = playlistId === null ? null : playlists.getById(playlistId);
    if (!playlist) return null;
    const { id, title, description, finalAction } = playlist;
    const inputs = inputsOf(id);
    const given = preparationOf(inputs.map(({ slide }) => slide));
    return { id, title, description, finalAction, slides: inputs.map((input) => prepareSlideData(input, given)) };
  }

  function storedSlide(raw: unknown): PrepareSlideInput | null {
    const slideId = readId(raw);
    const stored = slideId === null ? null : playlists.getSlide(slideId);
    return (stored && inputsOf(stored.playlistId).find(({ slide }) => slide.id === slideId)) ?? null;
  }

  const prepareOne = (input: PrepareSlideInput) => prepareSlideData(input, preparationOf([input.slide]));

  return {
    loadPlaylist,
    prepareLivePlaylist: (playlist) =>
      loadPlaylist(isObject(playlist) ? (playlist.playlistId ?? playlist.id) : playlist),
    prepareOneSlide(slideId) {
      const input = storedSlide(slideId);
      return input && prepareOne(input);
    },
    prepareSongPreview(slideId, edited) {
      const input = storedSlide(slideId);
      const content = input && read(input.slide.layers.song);
      if (!content) return null;
      const layers = { ...input.slide.layers, song: write({ ...content, ...edited }) };
      return prepareOne({ ...input, slide: { ...input.slide, layers } });
    },
    prepareStandaloneSong: (content, slideId) =>
      prepareOne({ slide: standaloneSongRow(content, slideId), index: 0, transition: null, childCount: 0 }),
  };
}
