/** The file's size in bytes; null when it can't be reached. */
export type SizeOf = (path: string) => Promise<number | null>;

/**
 * Asks for at most two sizes at a time, whoever asks. All reads of files share a few workers, and each question to a
 * drive that was unplugged holds one of them for seconds.
 */
export function createFileSizes(sizeOf: SizeOf): SizeOf {
  const AT_ONCE = 2;
  const waiting: (() => void)[] = [];
  const asked = new Map<string, Promise<number | null>>();
  let free = AT_ONCE;

  async function inTurn(path: string): Promise<number | null> {
    if (free > 0) free -= 1;
    else await new Promise<void>((resolve) => waiting.push(resolve));
    try {
      return await sizeOf(path);
    } finally {
      asked.delete(path);
      const next = waiting.shift();
      if (next) next();
      else free += 1;
    }
  }

  return (path) => {
    const answer = asked.get(path) ?? inTurn(path);
    asked.set(path, answer);
    return answer;
  };
}
