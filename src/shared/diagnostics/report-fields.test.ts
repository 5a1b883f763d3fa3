/*
 * Pins how a report's message and reply address are tidied, and when the two together allow
 * sending.
 */
import { expect, it } from 'vitest';
import { canSendDiagnosticsReport, diagnosticsDescription, diagnosticsReplyTo } from './report-fields';

// In the third row "\r\n" becomes one break and the lone "\r" another, while spaces inside the
// text stay.
it.each([
  ['  \n\t\r\n ', null],
  ['\n\n x \u0085\u2029', 'x'],
  ['black\r\nscreen\r \n  again', 'black\nscreen\n \n  again'],
  ['\uFEFF', '\uFEFF'],
])('reads the message %j as %j', (message, description) => {
  expect(diagnosticsDescription(message)).toBe(description);
});

it('sends the address without the space round it', () => {
  expect(diagnosticsReplyTo(' ann@church.example\u00A0')).toBe('ann@church.example');
  expect(diagnosticsReplyTo(' ')).toBeNull();
});

// A blank address passes, but one that is filled in needs a single "@" and a dot with text on both
// sides after it.
it.each([
  ['', true],
  [' \t', true],
  [' ann@church.example ', true],
  ['ann@mail.church.example', true],
  ['ann@church', false],
  ['ann @church.example', false],
  ['ann@b@church.example', false],
  ['@church.example', false],
  ['ann@church.', false],
])('with the address "%s", the report can be sent: %s', (replyTo, can) => {
  expect(canSendDiagnosticsReport({ message: 'x', replyTo })).toBe(can);
  // A blank message blocks sending whatever the address.
  expect(canSendDiagnosticsReport({ message: ' ', replyTo })).toBe(false);
});
