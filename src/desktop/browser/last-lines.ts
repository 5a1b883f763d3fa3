/** Keeps the last lines of a long text. */
export interface LastLines {
  add(line: string): void;
  all(): readonly string[];
  clear(): void;
}

const KEPT = 20;

export function createLastLines(): LastLines {
  let lines: string[] = [];
  return {
    add(line) {
      lines = [...lines.slice(1 - KEPT), line];
    },
    all: () => lines,
    clear() {
      lines = [];
    },
  };
}

/** What a browser that couldn't run wrote, as a sentence for whoever can help it; null when it is none of the usual. */
export function explainLastLines(lines: readonly string[]): string | null {
  const text = lines.join('\n');
  const [, library] = /error while loading shared libraries: ([^:\s]+)/.exec(text) ?? [];
  if (library) return `The browser is not installed completely: it lacks ${library}`;
  return text.includes('No usable sandbox')
    ? 'The browser lacks its sandbox. On Debian: sudo apt-get install chromium-sandbox'
    : null;
}
