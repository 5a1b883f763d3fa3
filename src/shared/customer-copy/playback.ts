/** Before what plays makes way for something else. */
export interface StopQuestion {
  readonly title: string;
  readonly message: string;
  readonly confirmText: string;
}

/** Over a playlist, by what was asked for. */
export const OVER_PLAYLIST_COPY = {
  playlist: {
    title: 'Stop current playlist?',
    message: 'A playlist is currently playing. Stop it and start this one?',
    confirmText: 'Stop and start',
  },
  single: {
    title: 'Stop current playlist?',
    message: 'A playlist is currently playing. Stop it and play this instead?',
    confirmText: 'Stop and play',
  },
  preview: {
    title: 'Stop current playlist?',
    message: 'A playlist is currently playing. Stop it and play this preview?',
    confirmText: 'Stop and preview',
  },
} as const satisfies Record<string, StopQuestion>;

/** A preview asks over anything that plays. */
export const PREVIEW_OVER_SINGLE_COPY: StopQuestion = {
  title: 'Stop current playback?',
  message: 'Something is currently playing. Stop it and play this preview?',
  confirmText: 'Stop and preview',
};

/** A long item that was left in the middle. */
export const resumeQuestion = (time: string) => ({
  title: 'Resume playback',
  message: `Resume from ${time}?`,
  confirmText: 'Resume',
  cancelText: 'Start from beginning',
});

/** What a card shows can't be played in its place. */
export const PREVIEW_UNAVAILABLE = 'Could not load the preview';

/** A press that failed in the middle of a service. */
export const CONTROL_UNAVAILABLE = 'That control is not available right now';
export const OUTPUT_NOT_SET = 'Failed to set output display';
/** What plays on its own stays in the window that it began in. */
export const PLAY_AGAIN_TO_PRESENT = 'Play this again to present on a separate display';
