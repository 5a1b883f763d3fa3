/*
 * Checks the display leads, the click and the spoken cues, and yields its findings in that order.
 * Wrong references, missing samples and beats out of order are errors; a cue without length and
 * unassigned voice regions only warn. The section ids are gathered once and passed to the voice
 * rules for their lookups.
 */
import { child, index } from '../issue';
import type { ClickCues, SongPackage, VoiceCues } from '../manifest';
import { error, type Finding, warning } from './finding';

/** The lyric leads, the click as measured, and the spoken cues with their samples. */
export function* cueRules({ display, cues, sections }: SongPackage): Generator<Finding> {
  if (display.cueLeadSec <= display.pageLeadSec) yield error('display.cueLeadSec', 'must exceed pageLeadSec');
  yield* clickRules(cues.click);
  yield* voiceRules(cues.voice, new Set(sections.map((section) => section.id)));
}

function* clickRules({ toneHz, measured }: ClickCues): Generator<Finding> {
  if (toneHz.high <= toneHz.low) yield error('cues.click.toneHz.high', 'must exceed toneHz.low');
  let latestBeat = Number.NEGATIVE_INFINITY;
  for (const [i, { gridBeat }] of measured.entries()) {
    if (gridBeat <= latestBeat) yield error(child(index('cues.click.measured', i), 'gridBeat'), 'strictly increasing');
    // The bound is the highest beat so far, not the previous one: after 0, 50, 2 it stays at 50,
    // so a following 3 is reported as well.
    latestBeat = Math.max(latestBeat, gridBeat);
  }
}

function* voiceRules(voice: VoiceCues, sectionIds: ReadonlySet<string>): Generator<Finding> {
  const { samples, sampleMeta, script, unassignedRegions } = voice;
  // A word may be called "constructor": only the manifest's own entries count.
  for (const word of Object.keys(samples ?? {})) {
    if (!Object.hasOwn(sampleMeta, word)) {
      yield error(child('cues.voice.sampleMeta', word), 'one sampleMeta entry per sample');
    }
  }
  for (const [i, { word, plainWord, sectionId, tSec, tEndSec }] of script.entries()) {
    const path = index('cues.voice.script', i);
    if (!sectionIds.has(sectionId)) {
      yield error(child(path, 'sectionId'), `references undeclared section "${sectionId}"`);
    }
    // A word is covered by a sample under its exact name or under its plainWord. Without samples
    // there is nothing to cover.
    if (samples && !Object.hasOwn(samples, word) && !(plainWord && Object.hasOwn(samples, plainWord))) {
      yield error(child(path, 'word'), `no voice sample for "${word}"`);
    }
    if (tEndSec <= tSec) yield warning(child(path, 'tEndSec'), 'should exceed tSec');
  }
  if (unassignedRegions > 0) {
    yield warning('cues.voice.unassignedRegions', `${unassignedRegions} unassigned voice regions`);
  }
}
