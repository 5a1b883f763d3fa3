import type { BackgroundIssues } from '../../../shared/playlists/background-issues';
import { padBackdropFileId } from '../../../shared/playlists/pad-backdrop';
import { audioOf, isSlideshow } from '../../../shared/slides/document';
import { fileRefs } from '../../../shared/slides/file-refs';
import type { FileToCheck } from '../../db/files/reads/files-to-check';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { TransitionRow } from '../../db/schema';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { PlaylistsGround } from '../ports';
import { checkFiles, type DiskCheckPorts } from './disk-check';

/** Tells which slides play without what belongs behind them: pictures, videos, beds, and the backdrops of pads. */
export type MissingBackgrounds = (playlistId: string) => BackgroundIssues;

export interface MissingBackgroundPorts extends DiskCheckPorts, Pick<PlaylistsGround, 'transact'> {
  readonly playlists: Pick<PlaylistRepository, 'getSlides' | 'getTransitionsByPlaylist'>;
}

export function createMissingBackgrounds(ports: MissingBackgroundPorts): MissingBackgrounds {
  const { playlists, transact } = ports;

  return (playlistId) =>
    transact(() => {
      const behindSlides = playlists.getSlides(playlistId).flatMap(backgroundsOf);
      const behindPads = playlists.getTransitionsByPlaylist(playlistId).flatMap(padBackdropOf);
      const named = [...behindSlides, ...behindPads];
      const { fileOf, isOnDisk } = checkFiles(
        ports,
        named.map(({ fileId }) => fileId),
      );
      const missing = named.filter(({ fileId }) => !isHereOrComing(fileOf(fileId), isOnDisk));
      const found = (...places: Place[]) => missing.filter(({ place }) => places.includes(place));
      const slideIds = (...places: Place[]) => [...new Set(found(...places).map(({ slideId }) => slideId))];
      const fileIds = (...places: Place[]) => [...new Set(found(...places).map(({ fileId }) => fileId))];
      return {
        slideAudioBgSlideIds: slideIds('behind-sound'),
        autoPadBgFromSlideIds: slideIds('behind-pad'),
        missingBgFileIds: fileIds('behind-song', 'behind-sound', 'behind-pad'),
        groupBgSlideIds: slideIds('backdrop', 'bed'),
        groupBgFileIds: fileIds('backdrop', 'bed'),
        groupBgVisualSlideIds: slideIds('backdrop'),
        groupBgAudioSlideIds: slideIds('bed'),
      };
    });
}

/** The last two are a slideshow's. */
type Place = 'behind-song' | 'behind-sound' | 'behind-pad' | 'backdrop' | 'bed';

interface NamedBackground {
  readonly slideId: string;
  readonly place: Place;
  readonly fileId: string;
}

function backgroundsOf({ id: slideId, layers }: SlideRecord): NamedBackground[] {
  const places: Readonly<Record<string, Place>> = isSlideshow(layers)
    ? { 'visual.backdrop.file_id': 'backdrop', 'audio.background.file_id': 'bed' }
    : {
        'song.backgroundId': 'behind-song',
        ...(audioOf(layers).primary?.source === 'file' && { 'visual.file_id': 'behind-sound' }),
      };
  return fileRefs(layers).flatMap(({ slot, file_id: fileId }) => {
    const place = places[slot];
    return place ? [{ slideId, place, fileId }] : [];
  });
}

function padBackdropOf({ type, autoPadConfig, fromSlideId: slideId }: TransitionRow): NamedBackground[] {
  const fileId = type === 'auto_pad' ? padBackdropFileId(autoPadConfig) : null;
  return fileId === null ? [] : [{ slideId, place: 'behind-pad', fileId }];
}

/** A paused download isn't on its way: nothing comes until the operator asks for it. */
function isHereOrComing(file: FileToCheck | null, isOnDisk: (path: string) => boolean): boolean {
  if (file?.status === 'completed') return !file.localPath || isOnDisk(file.localPath);
  return file?.status === 'pending' || file?.status === 'downloading';
}
