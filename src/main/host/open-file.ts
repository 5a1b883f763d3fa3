import { createReadStream } from 'node:fs';
import { open } from 'node:fs/promises';
import { codeOf } from '../../shared/log';

/**
 * Opens a file to be read once, whole or from byte to byte; answers null when there is none at the path.
 * The file closes when its stream has ended or is destroyed.
 */
export async function openFile(path: string) {
  const file = await open(path).catch((failure) => {
    if (codeOf(failure) === 'ENOENT') return null;
    throw failure;
  });
  if (!file) return null;
  try {
    const stat = await file.stat();
    if (stat.isFile()) {
      const { size } = stat;
      // A file that grows meanwhile must not send more than was announced.
      const whole = size > 0 ? { start: 0, end: size - 1 } : {};
      return {
        size,
        read: (range: { start: number; end: number } | null) =>
          createReadStream('', { fd: file, highWaterMark: 512 * 1024, ...(range ?? whole) }),
      };
    }
  } catch (failure) {
    await file.close();
    throw failure;
  }
  await file.close();
  return null;
}
