import type { MediaErrorReport } from '../../../../shared/ipc/playback-reports';
import type { FieldFacts } from '../../../../shared/log';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';

/** What the session tells the field log of itself. Without a session nothing is written. */
export interface PlaybackDiagnostics {
  timeline(category: TimelineCategory, message: string, details?: FieldFacts): void;
  slideEnded(): void;
  slideLoaded(slide: PreparedSlide): void;
  mediaFailed(slide: PreparedSlide | null, detail: MediaErrorReport): void;
  control(verb: ControlVerb): void;
}

export type TimelineCategory = 'lifecycle' | 'slide-change' | 'nav' | 'display' | 'group-bg' | 'transport';

/** What the operator pressed. */
export type ControlVerb = 'play' | 'pause' | 'seek' | 'next' | 'previous' | 'goto' | 'advance' | 'quick-crossfade';
