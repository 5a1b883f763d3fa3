import type { DriverAccess, DriverBody, DriverFactory, SessionDriver } from '../session/ports/driver';

/** A playlist has a queue to walk; an item played on its own has nothing before or after it. */
export const createSessionDriver: DriverFactory = (tag, body, access) => {
  if (tag === 'playlist') return createPlaylistDriver(body);
  return createQueuelessDriver(tag === 'single' ? 'single-file' : 'slide-preview', body, access);
};

function createPlaylistDriver(body: DriverBody): SessionDriver {
  return {
    ...body,
    driverName: 'playlist',
    // A player's word alone ends nothing here: it only tells how long a slide is that nobody has measured.
    slideEnded(by) {
      if (by === 'plan') body.next(true);
    },
    playheadMoved: () => undefined,
  };
}

/** Its item stays on air when it has ended, and the next Play plays it again from the top. */
function createQueuelessDriver(
  driverName: 'single-file' | 'slide-preview',
  body: DriverBody,
  access: DriverAccess,
): SessionDriver {
  let parkedAtEnd = false;

  return {
    ...body,
    driverName,
    play() {
      access.reopenPlay(parkedAtEnd);
      parkedAtEnd = false;
      body.play();
    },
    next: () => undefined,
    previous: () => undefined,
    goToSlide(index, paused) {
      if (index === 0) body.goToSlide(0, paused);
    },
    slideEnded(by) {
      if (!access.isPlaying()) return;
      access.endItem(by);
      parkedAtEnd = true;
    },
    playheadMoved() {
      parkedAtEnd = false;
    },
  };
}
