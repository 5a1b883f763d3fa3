/*
 * Turns whatever a window sent into a report, and a report into the plain text that goes into the
 * bundle. `readReport` replaces each field that isn't text with an empty one, so `reportText` can
 * treat them all as strings. Sections without content are left out, except the description, which
 * gets a placeholder.
 */
import { diagnosticsDescription, diagnosticsReplyTo, trimEdges } from '../../../shared/diagnostics/report-fields';
import type { DiagnosticsReport } from '../../../shared/ipc/shell';
import { isObject, recordOf } from '../../../shared/values/json';

/** The file that support reads first: what the customer wrote, and the facts of the screen that they wrote it on. */
export function reportText({ message, replyTo = '', addedFacts }: DiagnosticsReport): string {
  const reply = diagnosticsReplyTo(replyTo);
  const lines = [
    ...(reply === null ? [] : ['== Reply to ==', onOneLine(reply), '']),
    '== What went wrong ==',
    diagnosticsDescription(message) ?? '(No description given.)',
    ...(addedFacts
      ? [
          '',
          `== ${onOneLine(addedFacts.title)} ==`,
          ...addedFacts.facts.map(({ label, value }) => `${onOneLine(label)}: ${onOneLine(value) || '(none)'}`),
        ]
      : []),
  ];
  return `${lines.join('\n')}\n`;
}

/** Reads what a window sends. */
export function readReport(report: unknown): DiagnosticsReport {
  const { message, replyTo, addedFacts } = recordOf(report);
  return {
    message: textOf(message),
    replyTo: textOf(replyTo),
    ...(isObject(addedFacts) && {
      addedFacts: { title: textOf(addedFacts.title), facts: readFacts(addedFacts.facts) },
    }),
  };
}

/**
 * Anything but an array counts as no facts, which still leaves the section with its title.
 */
const readFacts = (facts: unknown) =>
  (Array.isArray(facts) ? facts : []).map(recordOf).map(({ label, value }) => ({
    label: textOf(label),
    value: textOf(value),
  }));

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/**
 * Keeps each fact on its own line: "Display\n 1" splits into "Display" and " 1" and becomes
 * "Display 1". Blank pieces vanish, so a blank text ends up empty.
 */
const onOneLine = (text: string) =>
  text
    .split(/[\r\n]+/)
    .flatMap((line) => trimEdges(line) ?? [])
    .join(' ');
