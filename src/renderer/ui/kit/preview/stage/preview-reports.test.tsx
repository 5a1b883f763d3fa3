/*
 * Plays media events through `reportPreviews` and checks which reports come out, and in what
 * order. `open` sets up a container and a list of reports, `card` adds a video and answers a
 * function that moves its time and fires an event, and `taken` empties the list, so that each
 * expectation sees only what is new.
 */
import { expect, it, vi } from 'vitest';
import { reportPreviews } from './preview-reports';

function open() {
  const container = document.createElement('div');
  const reports: string[] = [];
  // Noted first, then rejected: every test also shows that a failing report stops nothing.
  const told = (name: string) => async (value: unknown) => {
    reports.push(`${name} ${value}`);
    throw new Error('Nobody is there');
  };
  const reporting = {
    startSession: told('start'),
    playing: told('playing'),
    paused: told('paused'),
    checkMilestones: told('at'),
    endSession: told('end'),
  };
  const close = reportPreviews(container, { reporting, log: { event: vi.fn() } });
  function card(fileId: string) {
    const media = document.createElement('video');
    let seconds = 0;
    Object.defineProperty(media, 'currentTime', { get: () => seconds });
    const article = document.createElement('article');
    article.dataset.fileId = fileId;
    article.append(media);
    container.append(article);
    return (type: string, at = seconds) => {
      seconds = at;
      media.dispatchEvent(new Event(type));
    };
  }
  return { card, close, taken: () => reports.splice(0) };
}

it('reports a preview as a play of its card’s file, and each round of a loop as one of its own', () => {
  const { card, close, taken } = open();
  const film = card('film');
  film('play');
  film('playing');
  film('timeupdate', 4.7);
  // Second 4 falls to second 0, which counts as a new round: the old play ends at 4.
  film('timeupdate', 0.2);
  film('pause', 3);
  film('play');
  expect(taken()).toEqual([
    ...['start film', 'playing 0', 'at 4'],
    ...['paused 4', 'end 4', 'start film', 'playing 0'],
    'paused 3',
  ]);
  film('ended', 9);
  // Nothing is open after the end, so this leaves no report.
  film('timeupdate', 9);
  film('play', 0);
  expect(taken()).toEqual(['end 9', 'start film']);
  close();
  expect(taken()).toEqual(['end 0']);
});

it('has one play open at a time, and none of what has no file', () => {
  const { card, taken } = open();
  const [film, song, nothing] = [card('film'), card('song'), card('')];
  film('play');
  film('timeupdate', 5);
  // Its empty file id opens nothing and leaves the film's play open.
  nothing('play');
  song('play');
  film('timeupdate', 6);
  expect(taken()).toEqual(['start film', 'at 5', 'end 5', 'start song']);
});
