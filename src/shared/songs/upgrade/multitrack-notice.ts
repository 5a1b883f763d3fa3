import { type PackCandidate, selectSongPacks } from '../../files/song-packs';

/** Songs move from lyric videos to multitrack packages: first these are welcomed, later the videos' owners are urged. */
export type MultitrackNoticePhase = 'launch' | 'established';

const MULTITRACK_NOTICE_PHASE: MultitrackNoticePhase = 'launch';

/** What a panel of the Store or Downloads holds; an upgradable video is one whose song has a package. */
export type MultitrackHolding = 'package' | 'upgradable-video' | 'other';

export type MultitrackNotice = 'new' | 'offer' | 'urged';

/** What a panel knows beside the files it lists. */
export interface MultitrackPanelFacts<File> {
  readonly heldAsVideo: boolean;
  /** Whether the store has withdrawn a file. */
  readonly withdrawn: (file: File) => boolean;
}

/** The banner to show; null is none. */
export function multitrackNotice(
  holding: MultitrackHolding,
  phase: MultitrackNoticePhase = MULTITRACK_NOTICE_PHASE,
): MultitrackNotice | null {
  if (holding === 'upgradable-video') return phase === 'launch' ? 'offer' : 'urged';
  return holding === 'package' && phase === 'launch' ? 'new' : null;
}

/** A song held as its video is offered the upgrade by the panel itself; a package that can't be had isn't welcomed. */
export function multitrackHolding<File extends PackCandidate>(
  files: readonly File[],
  { heldAsVideo, withdrawn }: MultitrackPanelFacts<File>,
): MultitrackHolding {
  const { standard } = selectSongPacks(files);
  return standard && !heldAsVideo && !withdrawn(standard) ? 'package' : 'other';
}
