/** The word by which the service's refusals are told apart: what follows "/errors/" at the end of a problem's `type`. */
export function extractProblemDetailCode(type: unknown): string | null {
  if (typeof type !== 'string') return null;
  return /\/errors\/([a-z_][a-z0-9_-]*)\/?$/i.exec(type)?.[1] ?? null;
}
