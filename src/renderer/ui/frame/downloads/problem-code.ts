const LAST_OF_ERRORS = /\/errors\/([a-z_][a-z0-9_-]*)\/?$/i;

/** The service's short word for a problem: "data_too_large" of "https://…/errors/data_too_large". */
export const extractProblemDetailCode = (type: string | null | undefined): string | null =>
  type?.match(LAST_OF_ERRORS)?.[1] ?? null;
