import type { DriverAccess, DriverBody, DriverFactory, SessionDriver } from '../session/ports/driver';

/** A playlist has a queue to walk; an item played on its own has nothing before or after it. */
export const createSessionDriver: DriverFactory = (tag, body, access) => {
  switch (tag) {
    case 'none':
      return createInlineDriver(body);
    case 'playlist':
      return createPlaylistDriver(body, access);
    case 'single':
      return createQueuelessDriver('single-file', body, access);
    case 'preview':
      return createQueuelessDriver('slide-preview', body, access);
  }
};

/** Hands every request on; without a session the steps themselves do nothing. */
function createInlineDriver(body: DriverBody): SessionDriver {
  return {
    ...body,
    driverName: 'inline',
    slideEnded(by) {
      if (by === 'plan') body.next(true);
    },
    playheadMoved: () => undefined,
  };
}

function createPlaylistDriver(body: DriverBody, access: DriverAccess): SessionDriver {
  return {
    ...createInlineDriver(body),
    driverName: 'playlist',
    previous() {
      access.beginPreviousStep();
      body.previous();
    },
    advance() {
      if (access.transitionState() !== 'waiting_advance') return;
      access.recordAdvanceRelease();
      // The operator's step leaves a slideshow whole; the session's own would go to its next slide.
      const inSlideshow = access.exitGroup(access.currentSlide()) !== null;
      body.next(!inSlideshow);
    },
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
