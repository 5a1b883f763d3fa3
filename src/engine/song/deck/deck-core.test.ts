/*
 * Plays a deck one quantum at a time and checks the frames, reports and refusals it gives. The
 * stems hold a ramp, so a heard value is itself a position in the recording and can be compared as
 * a plain number. Commands go in through `take`, sound and reports come out of `render`. The order
 * matters: a start opens a run, and the pieces queued after it belong to that run. The groups go
 * from plain copying to other speeds, then to outputs held back, then to a run's reports and its
 * end.
 */
import { describe, expect, it } from 'vitest';
import type { Planes } from '../planes';
import { createDeckCore } from './deck-core';
import type { DeckClock, DeckReport } from './deck-messages';
import { deckOptions, rateCommand } from './deck-options';

const QUANTUM = 128;

interface Setup {
  /**
   * One entry for each stem, its number of channels: [2, 1] is a stereo stem and a mono one.
   */
  readonly channels?: readonly number[];
  readonly sourceRate?: number;
  readonly outputRate?: number;
  /**
   * A multiple of the recorded speed, on top of the ratio between the two sample rates.
   */
  readonly rate?: number;
}

/** A deck played quantum by quantum, whose steps continue a ramp: frame n of the run holds n, plus 0.25 a channel. */
function playedDeck({ channels = [1], sourceRate = 48_000, outputRate = 48_000, rate = 1 }: Setup = {}) {
  const options = deckOptions({ channels, sourceRate, outputRate });
  const deck = createDeckCore(options);
  // At speed 1 no command is sent, so the deck is played just as it was created.
  if (rate !== 1) deck.take(rateCommand(options, rate));
  // Output frames since the deck was made. A new start doesn't set it back, as `atFrame` is
  // counted on the same clock.
  let frame = 0;
  let queued = 0;

  return {
    options,
    take: deck.take,
    start(atFrame = 0, run = 1) {
      // Each run's ramp begins at 0 again.
      queued = 0;
      return deck.take({ type: 'start', run, atFrame });
    },
    queue(count: number, more: { run?: number; tag?: number; last?: boolean } = {}) {
      const planes = channels.map((width) =>
        Array.from({ length: width }, (_, channel) =>
          Float32Array.from({ length: count }, (_, at) => queued + at + channel / 4),
        ),
      );
      // Counts on even when the deck refuses or ignores the piece, so a later piece of the run
      // then begins past a gap in the ramp.
      queued += count;
      // `more` comes last, so that it can name another run.
      return deck.take({ type: 'queue', run: 1, planes, ...more });
    },
    /** What the first output sounds like, its reports, and each output's planes; `ahead` are those of what is held back. */
    play(quanta: number) {
      const reports: DeckReport[] = [];
      // Every output comes twice, first those heard and then those for what is held back. They are
      // filled with 9, so a frame that the deck leaves unwritten shows up where silence is
      // expected.
      const outputsOf = (frames: number): Planes[] =>
        [...channels, ...channels].map((width) =>
          Array.from({ length: width }, () => new Float32Array(frames).fill(9)),
        );
      const heard = outputsOf(quanta * QUANTUM);
      for (let quantum = 0; quantum < quanta; quantum += 1) {
        const outputs = outputsOf(QUANTUM);
        reports.push(...deck.render(outputs, frame));
        for (const [output, planes] of outputs.entries()) {
          for (const [channel, plane] of planes.entries()) heard[output]?.[channel]?.set(plane, quantum * QUANTUM);
        }
        frame += QUANTUM;
      }
      // Takes the second half out of `heard`, which keeps one output for each stem.
      const ahead = heard.splice(channels.length);
      return { heard, ahead, reports, first: heard[0]?.[0] ?? new Float32Array() };
    },
  };
}

const ramp = (count: number, from = 0) => Float32Array.from({ length: count }, (_, at) => from + at);

describe('at the recorded speed', () => {
  it('plays every stem bit for bit from the very frame it is told, over many steps', () => {
    const deck = playedDeck({ channels: [2, 1] });
    deck.start(QUANTUM + 40);
    expect(deck.play(1).first).toEqual(new Float32Array(QUANTUM));
    // Where the next quantum lies in the run: the start is 40 frames into it.
    let played = -40;
    // Eight steps bring 320,000 frames, more than twice what the queue holds, so the ring wraps
    // round. A step plays 312 * 128 = 39,936 of its 40,000, so the sound doesn't run out.
    for (let step = 0; step < 8; step += 1) {
      deck.queue(40_000);
      const { heard } = deck.play(312);
      // The planes are the stereo stem's two and then the mono one. Only the second holds 0.25
      // more, and -1 means that no frame differs.
      const wrong = heard.flat().map((plane, index) => {
        const more = index === 1 ? 0.25 : 0;
        return plane.findIndex((sample, at) => sample !== (played + at < 0 ? 0 : played + at + more));
      });
      expect(wrong).toEqual([-1, -1, -1]);
      played += 312 * QUANTUM;
    }
  });

  it('begins with its first frame also when it is told too late', () => {
    const deck = playedDeck();
    // Four quanta take the deck to frame 512, past the 100 at which it is then told to start. No
    // frame is skipped to catch up.
    deck.play(4);
    deck.start(100);
    deck.queue(1000);
    expect(deck.play(2).first).toEqual(ramp(256));
  });

  it('gives a mono piece to every channel, and silence where a step brings nothing', () => {
    const deck = playedDeck({ channels: [2, 1] });
    deck.start();
    // One plane for a stem of two channels, and none for the second stem. The ramp begins at 1, so
    // that its first frame differs from silence.
    deck.take({ type: 'queue', run: 1, planes: [[ramp(QUANTUM, 1)]] });
    expect(deck.play(1).heard).toEqual([[ramp(QUANTUM, 1), ramp(QUANTUM, 1)], [new Float32Array(QUANTUM)]]);
  });
});

describe('at another speed', () => {
  it.each<Setup>([{ rate: 1.1 }, { rate: 0.9 }, { sourceRate: 44_100 }, { outputRate: 44_100, rate: 0.95 }])(
    'reads where it should: %o',
    (setup) => {
      const deck = playedDeck(setup);
      deck.start();
      deck.queue(40_000);
      // Frames of the recording for each output frame: 44,100 / 48,000 at speed 1 is 0.91875.
      const ratio = ((setup.sourceRate ?? 48_000) / (setup.outputRate ?? 48_000)) * (setup.rate ?? 1);
      const { first, reports } = deck.play(64);
      for (const at of [100, 1000, 8191]) expect(first[at]).toBeCloseTo(at * ratio, 1);
      const clock = reports.findLast(({ type }) => type === 'clock');
      // A clock comes after the first quantum and then after every eighth: 128 + 7 * 1024 = 7296
      // is the last within 8192 frames.
      expect(clock).toEqual({
        type: 'clock',
        run: 1,
        frame: 7296,
        played: expect.closeTo(7296 * ratio, 6),
        heldBack: 0,
      });
    },
  );

  it('changes its speed without a jump, and copies again from the next start on', () => {
    const deck = playedDeck();
    deck.start();
    deck.queue(40_000);
    const before = deck.play(10).first.at(-1) ?? 0;
    deck.take(rateCommand(deck.options, 1.1));
    const { first } = deck.play(10);
    expect(first[0]).toBeCloseTo(before + 1, 1);
    expect(first[100]).toBeCloseTo(before + 1 + 110, 1);
    deck.take(rateCommand(deck.options, 1));
    // The ten quanta at 1.1 read 1280 * 1.1 = 1408 frames, and the speed of 1 goes on from there.
    expect(deck.play(1).first[127]).toBeCloseTo(before + 1 + 1280 * 1.1 + 127, 1);
    deck.start();
    deck.queue(QUANTUM);
    // Copying must match to the bit, while what is read through the kernel is only compared to a
    // decimal place.
    expect(deck.play(1).first).toEqual(ramp(QUANTUM));
  });

  it('reads nothing past what is queued, though the ring holds an older run', () => {
    const deck = playedDeck({ rate: 0.9 });
    deck.start();
    deck.queue(60_000);
    deck.start(0, 2);
    // At 0.9 these silent frames end after about 111 output frames. Anything but 0 after them
    // would come from the ramp of the first run.
    deck.take({ type: 'queue', run: 2, planes: [[new Float32Array(100)]] });
    expect(deck.play(2).first).toEqual(new Float32Array(256));
  });

  it('refuses a speed without its kernel, and is never made with one', () => {
    const reason = 'reading at another rate needs its kernel';
    expect(playedDeck().take({ type: 'rate', rate: 1.1, kernel: null, heldBack: 0, fromFrame: 0 })).toBe(reason);
    // `take` answers the reason as a string, whereas making a deck throws it. Two different sample
    // rates need the kernel even at the recorded speed.
    expect(() => createDeckCore({ channels: [1], sourceRate: 44_100, outputRate: 48_000, kernel: null })).toThrow(
      reason,
    );
  });
});

describe('held back', () => {
  const HOLD = 8192;
  /** What a room hears that gets the second outputs one hold late. */
  const heardOf = ({
    first,
    ahead: [[later = new Float32Array()] = []],
  }: ReturnType<ReturnType<typeof playedDeck>['play']>) => first.map((sample, at) => sample + (later[at - HOLD] ?? 0));

  it.each([
    [1, 48_000],
    [1.1, 48_000],
    [0.9, 44_100],
  ])('goes on where the room is by then, at %f of its speed, with a recording at %i Hz', (rate, sourceRate) => {
    const deck = playedDeck({ sourceRate });
    deck.start();
    deck.queue(60_000);
    deck.play(10);
    deck.take(rateCommand(deck.options, rate, { heldBack: HOLD, fromFrame: 20 * QUANTUM }));
    const played = deck.play(200);
    // Counted from frame 1280, where the second `play` begins. The new speed is due at frame 2560,
    // 1280 later, and the room hears it one hold after that: 1280 + 8192 = 9472.
    const turn = 10 * QUANTUM + HOLD;
    // Up to the turn the room moves at the recorded speed, after it at `rate`, both scaled to the
    // recording's sample rate.
    const expected = (at: number) =>
      (sourceRate / 48_000) * (10 * QUANTUM + (at < turn ? at : turn + (at - turn) * rate));
    const off = heardOf(played).map((sample, at) => Math.abs(sample - expected(at)));
    expect(Math.max(...off.subarray(0, turn))).toBeLessThan(0.2);
    // While both are heard, a frame is the mean of two that are as near as the speeds.
    expect(Math.max(...off)).toBeLessThan(rate === 1 ? 0.01 : 20);
    // From 512 frames after the turn on, the strict bound holds again.
    expect(Math.max(...off.subarray(turn + 512))).toBeLessThan(0.2);
    const { frame, played: position, heldBack } = played.reports.findLast(({ type }) => type === 'clock') as DeckClock;
    // The clock tells how far the deck has read. The room is behind by what the frames held back
    // cover at this speed.
    const heard = position - (sourceRate / 48_000) * rate * heldBack;
    expect(heard).toBeCloseTo(expected(frame - 10 * QUANTUM), 6);
  });

  it('goes on as recorded where its stage dies at another tempo', () => {
    const deck = playedDeck();
    deck.start();
    deck.queue(60_000);
    deck.play(10);
    deck.take(rateCommand(deck.options, 1.1, { heldBack: HOLD }));
    deck.play(100);
    deck.take(rateCommand(deck.options, 1));
    // The room heard 1280 + 8192 frames at the recorded speed and the other 4608 at 1.1, which
    // makes 14,540.8. Copying goes on from a whole frame, hence the rounding to 14,541.
    const room = 10 * QUANTUM + HOLD + 1.1 * (100 * QUANTUM - HOLD);
    expect(deck.play(20).first.slice(512)).toEqual(ramp(2048, Math.round(room) + 512));
  });

  it('is heard at once again where it was', () => {
    const deck = playedDeck();
    // Held back before the start, so the ramp goes to the second outputs from its first frame on
    // and the first outputs stay silent.
    deck.take(rateCommand(deck.options, 1, { heldBack: HOLD }));
    deck.start();
    deck.queue(60_000);
    const { heard, ahead } = deck.play(100);
    expect([heard, ahead]).toEqual([[[new Float32Array(100 * QUANTUM)]], [[ramp(100 * QUANTUM)]]]);
    deck.take(rateCommand(deck.options, 1));
    // Of the 12,800 frames played the room has yet to hear 8192, so it goes on from 4608. The
    // first 512 frames are left out of the comparison.
    expect(deck.play(20).first.slice(512)).toEqual(ramp(2048, 100 * QUANTUM - HOLD + 512));
  });
});

describe('a run', () => {
  const kinds = (reports: readonly DeckReport[]) => reports.map(({ type }) => type);

  it('tells its clock at once and then every eighth quantum, and each tag once it is played', () => {
    const deck = playedDeck();
    deck.start(QUANTUM);
    // A piece without frames counts as played at once, so its tag is told even in the quantum
    // before the run starts, where no clock comes yet.
    deck.queue(0, { tag: 1 });
    deck.queue(300, { tag: 2 });
    deck.queue(5000);
    expect(deck.play(1).reports).toEqual([{ type: 'played', run: 1, tag: 1 }]);
    expect(deck.play(1).reports).toEqual([{ type: 'clock', run: 1, frame: 256, played: 128, heldBack: 0 }]);
    // The second piece ends 300 frames into the run, well before the clock at 1152, so its tag
    // comes first.
    expect(deck.play(8).reports).toEqual([
      { type: 'played', run: 1, tag: 2 },
      { type: 'clock', run: 1, frame: 1280, played: 1152, heldBack: 0 },
    ]);
  });

  it('waits where its sound ran out, says so once, and plays all that comes late', () => {
    const deck = playedDeck();
    deck.start();
    expect(kinds(deck.play(1).reports)).toEqual(['clock']);
    deck.queue(100);
    // The clocks are those of the run's ninth and seventeenth quantum; a single 'starved' stands
    // for the whole wait.
    expect(kinds(deck.play(20).reports)).toEqual(['starved', 'clock', 'clock']);
    deck.queue(100);
    const { first, reports } = deck.play(1);
    // The late piece goes on at 100, where the ramp had stopped, however long the wait was.
    expect([...first.slice(0, 101)]).toEqual([...ramp(100, 100), 0]);
    expect(reports).toEqual([]);
  });

  it('ends with its last piece, telling every tag', () => {
    const deck = playedDeck();
    deck.start();
    deck.queue(100, { tag: 1 });
    // 100 + 28 frames fill exactly one quantum, which therefore brings both tags and the first
    // clock. Once ended, the run tells no more clocks and plays nothing queued later.
    deck.queue(28, { tag: 2, last: true });
    expect(kinds(deck.play(2).reports)).toEqual(['played', 'played', 'clock']);
    deck.queue(100);
    const { first, reports } = deck.play(16);
    expect([first.every((sample) => sample === 0), reports]).toEqual([true, []]);
  });

  it('heeds no command for another run, and stops for its own', () => {
    const deck = playedDeck();
    deck.start();
    deck.queue(1000);
    // Had the deck stored this piece or heeded the stop below, the run's own ramp would break off
    // or change.
    deck.queue(1000, { run: 7 });
    deck.take({ type: 'stop', run: 7 });
    expect(deck.play(1).first).toEqual(ramp(QUANTUM));
    deck.take({ type: 'stop', run: 1 });
    expect(deck.play(1).first).toEqual(new Float32Array(QUANTUM));
  });

  it('refuses a step that would overwrite what is still to be played, and plays on', () => {
    const deck = playedDeck();
    deck.start();
    // 131,060 frames are taken and one more isn't, so the limit lies a little below the size in
    // the message. Playing one quantum makes room for 128 more.
    expect(deck.queue(131_060)).toBeNull();
    expect(deck.queue(1)).toBe("the deck's queue holds 131072 frames");
    expect(deck.play(1).first).toEqual(ramp(QUANTUM));
    expect(deck.queue(QUANTUM)).toBeNull();
  });
});
