import type { BedTrack, GroupBed, PackageBed } from '../../../../shared/playback/prepared-slide';
import type { GroupBedTracks } from '../../channels/ports';
import type { SessionForFeatures } from '../../session/ports/features';
import { bedOf, changeBed, incomingSlide } from './queued-beds';

export interface BedTrackPorts {
  readonly session: SessionForFeatures;
  /** The tracks of a package that are on this computer now, in the order of its feed. */
  readonly tracksOf: (selection: NonNullable<PackageBed['pool']>) => readonly BedTrack[];
}

/** Supplies the bed of a slideshow with the tracks that have landed since it was queued: the windows play them on after. */
export function createBedTracks({ session, tracksOf }: BedTrackPorts): GroupBedTracks {
  return {
    refresh(asked) {
      const live = session.live();
      if (!live) return NOTHING;
      // A window asks as soon as a crossfade brings the slideshow.
      const incoming = bedOf(incomingSlide(live));
      const playing = asked !== null && incoming?.groupId === asked ? incoming : bedOf(live.slides[live.currentIndex]);
      if (!playing || (asked !== null && playing.groupId !== asked)) return NOTHING;
      const { groupId, bed } = playing;
      if (!isPackage(bed) || bed.pool === null) return NOTHING;
      const tracks = tracksOf(bed.pool);
      if (tracks.length === 0) return NOTHING;

      const listed = new Set(bed.tracks.map(({ id }) => id));
      const appendedIds = tracks.map(({ id }) => id).filter((id) => !listed.has(id));
      if (appendedIds.length > 0 || listed.size !== tracks.length) {
        changeBed(session, groupId, (before) => (isPackage(before) ? { ...before, tracks } : before));
      }
      session.push('playback:group-bed-tracks', { groupId, tracks });
      if (appendedIds.length > 0) session.timeline('group-bg', 'refill-appended', { groupId, appendedIds });
      return { refreshed: true, count: tracks.length };
    },
  };
}

const NOTHING = { refreshed: false } as const;

function isPackage(bed: GroupBed): bed is PackageBed {
  return 'source' in bed;
}
