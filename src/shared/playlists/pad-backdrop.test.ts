/*
 * Checks reading and replacing the file id inside a connector's stored pad settings, which are
 * JSON text that may be null or broken.
 */
import { expect, it } from 'vitest';
import { padBackdropFileId, withPadBackdropFileId } from './pad-backdrop';

/**
 * The members around `background` show whether a rewrite loses or moves anything.
 */
const settings = (background: unknown) => JSON.stringify({ later: 1, background, level: 0.5 });

it.each<[string | null, string | null]>([
  [settings({ type: 'image', file_id: 'hall' }), 'hall'],
  [settings({ file_id: 'hall' }), 'hall'],
  [settings({ type: 'color', file_id: 'left over' }), null],
  [settings({ type: 'image', file_id: '' }), null],
  [settings(null), null],
  ['{', null],
  [null, null],
])('reads the file behind a pad with %s', (config, fileId) => expect(padBackdropFileId(config)).toBe(fileId));

it('names another file and changes nothing else', () => {
  const named = withPadBackdropFileId(settings({ type: 'image', file_id: 'hall', fit: 'cover' }), 'lake');
  // This compares text, so `file_id` must also keep its position between `type` and `fit`.
  expect(named).toBe(settings({ type: 'image', file_id: 'lake', fit: 'cover' }));
  for (const config of [settings(null), '{', '[]']) expect(withPadBackdropFileId(config, 'lake')).toBe(config);
});
