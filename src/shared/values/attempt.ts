/** What `run` answers, or `otherwise` when it fails: for work whose failure costs nothing but its answer. */
export function attempt<T, U = T>(run: () => T, otherwise: U): T | U {
  try {
    return run();
  } catch {
    return otherwise;
  }
}
