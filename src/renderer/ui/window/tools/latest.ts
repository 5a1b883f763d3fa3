/**
 * Only the latest question counts. Each call of what `latest` answers asks a new one and answers whether that question is
 * still open: `const isOpen = ask(); const answer = await read(); if (!isOpen()) return;`
 */
export interface Latest {
  (): () => boolean;
  /** Closes the open question without asking another. */
  close(): void;
}

export function latest(): Latest {
  let open = 0;
  function ask(): () => boolean {
    open += 1;
    const mine = open;
    return () => mine === open;
  }
  return Object.assign(ask, { close: () => void ask() });
}
