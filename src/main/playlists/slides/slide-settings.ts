/*
 * Turns a set of columns into a patch of one slide, stores it and reports the change. The patch is
 * built from the slide as it stood before, and that same record later serves as the `before` of
 * the report. Layers and meta are stored in one transaction, and the reports follow it.
 */
import type { Columns } from '../../../shared/ipc/playlists';
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import type { PlaylistsGround } from '../ports';
import type { ReportSlidesChanged } from '../reports/slide-changes';
import { projectSlide } from '../rows/slide-row';
import { buildSlidePatch } from '../save/save-plan';
import { existingSlide } from './existing-slide';

/** Stores some of a slide's settings, by column; answers the slide then, or null when it has gone meanwhile. */
export type UpdateSlide = (slideId: string, data: Columns) => LegacySlideRow | null;

export interface SlideSettingsPorts extends Pick<PlaylistsGround, 'playlists' | 'transact' | 'log'> {
  readonly reportSlidesChanged: ReportSlidesChanged;
}

export function createSlideSettings(ports: SlideSettingsPorts): UpdateSlide {
  const { playlists, transact, log, reportSlidesChanged } = ports;

  return (slideId, data) => {
    const before = existingSlide(playlists, slideId);
    const { layers, meta, fitCollision, groupConfigIgnored } = buildSlidePatch(before.layers, data);
    // What the patch had to ignore is logged, and the rest of the save goes on.
    if (fitCollision) log.event('playlists.save.fit-collision', { slideId, ignored: fitCollision });
    if (groupConfigIgnored) log.event('playlists.save.group-config-ignored', { slideId });

    const after = transact(() => {
      // Without new layers the document stays untouched and only the meta is written.
      if (layers) playlists.replaceSlideDocument(slideId, layers);
      return playlists.updateSlideMeta(slideId, meta);
    });
    // Asks whether the column was named, not for its value, so clearing the offset with null is
    // reported too.
    if ('key_offset' in data) reportSlidesChanged({ kind: 'key-offset-saved', playlistId: before.playlistId });
    if (after) reportSlidesChanged({ kind: 'slide-rewritten', before, after });
    // Null from the store passes straight through, without a projection.
    return after && projectSlide(after);
  };
}
