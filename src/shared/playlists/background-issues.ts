/** Slides that can play while something behind them is missing. */
export interface BackgroundIssues {
  readonly slideAudioBgSlideIds: readonly string[];
  readonly autoPadBgFromSlideIds: readonly string[];
  readonly missingBgFileIds: readonly string[];
  readonly groupBgSlideIds: readonly string[];
  readonly groupBgFileIds: readonly string[];
  readonly groupBgVisualSlideIds: readonly string[];
  readonly groupBgAudioSlideIds: readonly string[];
}
