import { ownMember } from '../../shared/values/json';
import { mapTexts } from '../../shared/values/texts/map-texts';

class UnresolvedPlaceholderError extends Error {
  override readonly name = 'UnresolvedPlaceholderError';

  constructor(
    readonly variable: string,
    source: string,
  ) {
    super(
      `tenant config ${source}: \${${variable}} is not set. An unresolved placeholder is a hard error, never an empty string`,
    );
  }
}

export type ProcessEnvironment = Readonly<Record<string, string | undefined>>;

/** The value with every `${NAME}` in its texts filled from the environment; `source` names the file in a failure. */
export function substitutePlaceholders(value: unknown, env: ProcessEnvironment, source: string): unknown {
  return mapTexts(value, (text) =>
    text.replace(/\$\{([A-Za-z_][A-Za-z0-9_]*)\}/g, (_, variable: string) => {
      const filling = ownMember(env, variable);
      if (!filling) throw new UnresolvedPlaceholderError(variable, source);
      return filling;
    }),
  );
}
