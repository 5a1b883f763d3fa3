/*
 * Checks the one line that `logStartupLine` writes about the computer, and how long it waits for
 * the graphics to settle. `lineWith` plays a list of answers, one for each read, on a clock that
 * moves only when the code waits. The tests therefore run at once and can expect exact times.
 */
import { expect, test } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { logStartupLine } from './startup-line';

/** A browser whose graphics answer so, one read after the other; the last answer stays. */
async function lineWith(answers: readonly ('none yet' | Record<string, string>)[], isOff = false) {
  const log = createRecordingLog();
  let nowMs = 0;
  // The first `getGPUInfo` raises it to 0, the first answer. The status that follows belongs to
  // the same answer, as only `getGPUInfo` moves on.
  let read = -1;
  const answer = () => answers[Math.min(read, answers.length - 1)] ?? {};
  await logStartupLine({
    system: {
      cpus: () => [{ model: ' Fast   CPU  8 ' }, { model: '' }],
      totalmem: () => 8 * 2 ** 30,
      freemem: () => 1.25 * 2 ** 30,
      release: () => '6.1',
      uptime: () => 90,
    },
    appVersion: '3.0.0',
    isAccelerationOff: () => isOff,
    // Throws, so that the line must still be written, with "unavailable" in this field.
    onBattery() {
      throw new Error('no power supply');
    },
    graphics: {
      async getGPUInfo() {
        read += 1;
        if (answer() === 'none yet') throw new Error('The browser has not started yet');
        return {
          devices: [
            { vendorId: 1, deviceId: 2, active: true, vendorString: 'x', driverVendor: 'mesa', driverVersion: '' },
          ],
        };
      },
      getGPUFeatureStatus() {
        const status = answer();
        return status === 'none yet' ? {} : status;
      },
    },
    now: () => nowMs,
    async wait(ms) {
      nowMs += ms;
    },
    log,
  });
  expect(log.lines).toHaveLength(1);
  return log.lines[0]?.payload;
}

const enabled = { gpu_compositing: 'enabled_on' };
const software = { gpu_compositing: 'disabled_software' };

test('tells the computer, and the graphics once they have settled', async () => {
  // The third read settles it, after three waits of 1000 ms. 1.25 GiB rounds to 1.3 and 90 seconds
  // to 2 minutes; the empty driver version is left out.
  expect(await lineWith(['none yet', software, enabled])).toEqual({
    cpuModel: 'Fast CPU 8',
    cpuCores: 2,
    totalMemGB: 8,
    freeMemGB: 1.3,
    osVersion: '6.1',
    uptimeMin: 2,
    appVersion: '3.0.0',
    hwAccelDisabled: false,
    onBattery: 'unavailable',
    gpuFeatureStatus: enabled,
    gpuStatusAfterMs: 3000,
    gpuDevices: [{ vendorId: 1, deviceId: 2, active: true, driverVendor: 'mesa' }],
  });
});

// With the card off, the first successful read is enough. Otherwise the wait ends at 10,000 ms,
// and without any information the line has no waiting time.
test.each([
  ['a card that was turned off', [software], true, { gpuFeatureStatus: software, gpuStatusAfterMs: 1000 }],
  ['a card that never draws', [software], false, { gpuFeatureStatus: software, gpuStatusAfterMs: 10_000 }],
  ['a browser that never answers', ['none yet' as const], false, { gpuFeatureStatus: 'unavailable' }],
])('doesn’t wait for ever: %s', async (_, answers, isOff, expected) => {
  expect(await lineWith(answers, isOff)).toMatchObject(expected);
});
