import { type Answers, createTestBridge } from '../../../testing/test-bridge';

/** A bridge over a settings file, whose writes can be made to fail. */
export function openStoredSettings(stored: Readonly<Record<string, unknown>> = {}, answers: Answers = {}) {
  const file = new Map(Object.entries(stored));
  const disk = { isFull: false };
  const bridge = createTestBridge({
    answers: {
      'store:get': (key) => file.get(key),
      'store:set'(key, value) {
        if (disk.isFull) throw new Error('The disk is full');
        file.set(key, value);
      },
      ...answers,
    },
  });
  return { bridge, file, disk };
}
