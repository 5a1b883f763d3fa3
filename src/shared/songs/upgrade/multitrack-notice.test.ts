/*
 * Checks which holding a panel's files amount to, and which banner a holding gets in either phase.
 */
import { expect, it } from 'vitest';
import { multitrackHolding, multitrackNotice } from './multitrack-notice';

const video = { filename: 'grace.mp4' };
const standard = { filename: 'grace-Standard.zip', extension: 'zip' };
const full = { filename: 'grace-full.zip' };
const nothing = { heldAsVideo: false, withdrawn: () => false };

it('holds a package where its Standard pack can be had', () => {
  expect(multitrackHolding([video, standard, full], nothing)).toBe('package');
  expect(multitrackHolding([video, standard], { ...nothing, withdrawn: (file) => file === video })).toBe('package');
  // Withdrawal matters for the Standard pack alone: the line before withdraws the video and still
  // gets a package.
  expect(multitrackHolding([video, standard], { ...nothing, withdrawn: (file) => file === standard })).toBe('other');
  expect(multitrackHolding([video, standard], { ...nothing, heldAsVideo: true })).toBe('other');
  expect(multitrackHolding([video, full, { filename: 'grace-extras.zip' }], nothing)).toBe('other');
});

it.each([
  ['package', 'new', null],
  ['upgradable-video', 'offer', 'urged'],
  ['other', null, null],
] as const)('%s is noticed as %j at launch, later as %j', (holding, atLaunch, later) => {
  // With no phase passed, the module's own constant decides, so the launch column holds as long as
  // that constant is the launch phase.
  expect(multitrackNotice(holding)).toBe(atLaunch);
  expect(multitrackNotice(holding, 'established')).toBe(later);
});
