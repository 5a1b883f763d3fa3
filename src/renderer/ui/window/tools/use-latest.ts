import { type RefObject, useLayoutEffect, useRef } from 'react';

/** The value of the latest drawing, for a listener that is added once: it calls what the caller gives now. */
export function useLatest<Value>(value: Value): RefObject<Value> {
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  });
  return latest;
}
