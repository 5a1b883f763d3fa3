/*
 * Finds the places behind a playlist's slides whose file is neither here nor arriving, and sorts
 * them into lists of slide ids and file ids. It gathers the places from slides and transitions,
 * keeps those in the background slots below, and puts all their files to one disk check. The
 * fields of the answer are then filters over that single list of missing places, so they agree
 * with each other.
 */
import { canBeDownloaded } from '../../../shared/files/file-sources';
import { isArriving } from '../../../shared/files/file-status';
import type { BackgroundIssues } from '../../../shared/playlists/background-issues';
import { type FilePlace, filePlaces } from '../../../shared/playlists/file-places';
import type { AwaitedSlot } from '../../../shared/slides/awaited-files';
import { textOrNull } from '../../../shared/values/json';
import type { FileToCheck } from '../../db/files/reads/files-to-check';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { PlaylistsGround } from '../ports';
import { lackingFile } from './availability';
import { checkFiles, type DiskCheckPorts } from './disk-check';

/** Tells which slides play without what belongs behind them: pictures, videos, beds, and the backdrops of pads. */
export type MissingBackgrounds = (playlistId: string) => BackgroundIssues;

export interface MissingBackgroundPorts extends DiskCheckPorts, Pick<PlaylistsGround, 'transact'> {
  readonly playlists: Pick<PlaylistRepository, 'getSlides' | 'getTransitionsByPlaylist'>;
}

const OF_SLIDESHOWS: readonly AwaitedSlot[] = ['group_background:visual', 'group_background:audio'];
/**
 * The slot behind a song has no slide list of its own in the answer: it shows up in
 * missingBgFileIds and may turn canDownload on.
 */
const OTHERS: readonly AwaitedSlot[] = ['document:song.backgroundId', 'audio_background', 'auto_pad_background'];

export function createMissingBackgrounds(ports: MissingBackgroundPorts): MissingBackgrounds {
  const { playlists, transact } = ports;

  return (playlistId) =>
    transact(() => {
      const [slides, connectors] = [playlists.getSlides(playlistId), playlists.getTransitionsByPlaylist(playlistId)];
      // Slots in neither list drop out here, so the file that a slide itself plays isn't reported.
      const backgrounds = filePlaces(slides, connectors, () => true).filter(
        ({ slot }) => OF_SLIDESHOWS.includes(slot) || OTHERS.includes(slot),
      );
      const { fileOf, isOnDisk } = checkFiles(
        ports,
        backgrounds.map(({ fileId }) => fileId),
      );
      // A place whose file has no row counts as missing too.
      const missing = backgrounds.filter(({ fileId }) => !isHereOrComing(fileOf(fileId), isOnDisk));
      const found = (slots: readonly AwaitedSlot[]) => missing.filter(({ slot }) => slots.includes(slot));
      // A slideshow that lacks both its picture and its bed has two missing places, yet its id
      // must appear once in groupBgSlideIds.
      const slideIds = (...slots: AwaitedSlot[]) => [...new Set(found(slots).map(({ slideId }) => slideId))];
      const fileIds = (slots: readonly AwaitedSlot[]) => [...new Set(found(slots).map(nameOf))];
      return {
        canDownload: missing.some(({ fileId, awaited }) => canBeDownloaded(lackingFile(fileOf(fileId), awaited))),
        slideAudioBgSlideIds: slideIds('audio_background'),
        autoPadBgFromSlideIds: slideIds('auto_pad_background'),
        missingBgFileIds: fileIds(OTHERS),
        groupBgSlideIds: slideIds(...OF_SLIDESHOWS),
        groupBgFileIds: fileIds(OF_SLIDESHOWS),
        groupBgVisualSlideIds: slideIds('group_background:visual'),
        groupBgAudioSlideIds: slideIds('group_background:audio'),
      };
    });
}

/** One that hasn't come is told from others by what the place waits for. */
const nameOf = ({ slideId, fileId, awaited }: FilePlace): string =>
  fileId ?? textOrNull(awaited?.file_id) ?? textOrNull(awaited?.hash) ?? slideId;

/** A paused download isn't on its way: nothing comes until the operator asks for it. */
function isHereOrComing(file: FileToCheck | null, isOnDisk: (file: FileToCheck) => boolean): boolean {
  // A finished file without a path has nothing to look for on the disk and counts as here.
  if (file?.status === 'completed') return !file.localPath || isOnDisk(file);
  return file !== null && isArriving(file);
}
