import { useEffect, useRef } from 'react';

/** Tells when a value has become another one, and not when it is first seen. */
export function useNews(value: unknown, tell: () => void): void {
  const known = useRef(value);
  useEffect(() => {
    if (known.current === value) return;
    known.current = value;
    tell();
  }, [value, tell]);
}
