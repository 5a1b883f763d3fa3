/** What is going on for each key, for whoever has to wait for it. */
export interface InFlight {
  /** Answers the run itself; the latest one of a key counts. */
  track<Answer>(key: string, run: Promise<Answer>): Promise<Answer>;
  /** Settles with the latest run of the key, and never rejects. */
  settled(key: string): Promise<void>;
}

export function createInFlight(): InFlight {
  const running = new Map<string, Promise<void>>();
  return {
    track(key, run) {
      const ended = run.then(
        () => undefined,
        () => undefined,
      );
      running.set(key, ended);
      void ended.then(() => running.get(key) === ended && running.delete(key));
      return run;
    },
    settled: (key) => running.get(key) ?? Promise.resolve(),
  };
}
