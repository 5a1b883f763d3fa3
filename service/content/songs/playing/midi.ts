/*
 * Writes one part as a MIDI file with a single track. Each layer of the player's sound gets its
 * own channel and repeats all notes and controller moves there. Events are gathered in any order,
 * then sorted and written with the ticks since the one before.
 */
import type { Performance } from './perform';
import type { Sounded } from './stage';

interface MidiEvent {
  readonly tick: number;
  /** Of what happens at once, the lower comes first. */
  readonly order: number;
  readonly bytes: readonly number[];
}

/**
 * Must agree with the tempo and division in the file: 5000 ticks in half a second.
 */
const TICKS_PER_SEC = 10_000;

/** A performance as a standard MIDI file. */
export function midiOf({ player, notes, moves }: Performance, seconds: number): Buffer {
  const events: MidiEvent[] = [];
  const add = (time: number, order: number, ...bytes: number[]) =>
    events.push({ tick: Math.round(time * TICKS_PER_SEC), order, bytes });
  const played = oneStrokeAPitch(notes);

  for (const [layer, [program = 0, level = 100]] of player.sound.entries()) {
    // Channel 9, counted from 0, is the drum channel in General MIDI.
    const channel = player.kit === undefined ? layer : 9;
    add(0, 0, 0xc0 | channel, player.kit ?? program);
    const settings = [
      [7, level],
      [10, player.pan],
      [91, player.reverb],
      [93, 0],
      [11, 110],
    ] as const;
    for (const [number, value] of settings) add(0, 1, 0xb0 | channel, number, value);
    for (const { time, number, value } of moves) add(time, 2, 0xb0 | channel, number, value);
    for (const { start, end, pitch, velocity } of played) {
      add(start, 4, 0x90 | channel, pitch, velocity);
      // Ends sort before starts on the same tick, otherwise a repeated pitch would be cut off as
      // it begins.
      add(end, 3, 0x80 | channel, pitch, 64);
    }
  }
  add(seconds + 0.5, 5, 0xff, 0x2f, 0);
  events.sort((a, b) => a.tick - b.tick || a.order - b.order);

  // Half a second to a quarter note, and 5000 ticks.
  const track = [0, 0xff, 0x51, 3, 0x07, 0xa1, 0x20];
  let now = 0;
  for (const { tick, bytes } of events) {
    track.push(...variableLength(tick - now), ...bytes);
    now = tick;
  }
  const head = Buffer.from('MThd\0\0\0\x06\0\0\0\x01\x13\x88MTrk\0\0\0\0', 'latin1');
  head.writeUInt32BE(track.length, 18);
  return Buffer.concat([head, Buffer.from(track)]);
}

/** A new stroke ends the one before it on the same pitch. */
function oneStrokeAPitch(notes: readonly Sounded[]): Sounded[] {
  // Copies, because the ends are shortened below and the performance's own notes must stay as they
  // are.
  const played = notes.map((note) => ({ ...note }));
  const sounding = new Map<number, Sounded>();
  for (const note of [...played].sort((a, b) => a.start - b.start)) {
    const before = sounding.get(note.pitch);
    if (before && before.end > note.start - 0.004) before.end = Math.max(note.start - 0.004, before.start + 0.002);
    sounding.set(note.pitch, note);
  }
  return played;
}

function variableLength(value: number): number[] {
  const bytes = [value & 0x7f];
  // Seven bits a byte, highest first, with the top bit set on all but the last: 5000 becomes 0xa7,
  // 0x08.
  for (let rest = value >> 7; rest > 0; rest >>= 7) bytes.unshift((rest & 0x7f) | 0x80);
  return bytes;
}
