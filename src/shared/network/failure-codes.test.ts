/*
 * Checks how failures are sorted by code, by message and by problem type. The code table asks all
 * three predicates about the same value, which shows that an untrusted chain is also a certificate
 * error.
 */
import { expect, test } from 'vitest';
import {
  hasCertificateSignature,
  isCertificateErrorCode,
  isConnectionCode,
  isUntrustedChainCode,
} from './failure-codes';
import { extractProblemDetailCode } from './problem-detail';

// Codes match in any letter case but only as a whole, so the extra X in XECONNRESET rules it out.
test.each([
  ['err_timed_out', { connection: true, certificate: false, untrusted: false }],
  ['CERT_HAS_EXPIRED', { connection: false, certificate: true, untrusted: false }],
  ['self_signed_cert_in_chain', { connection: false, certificate: true, untrusted: true }],
  ['XECONNRESET', { connection: false, certificate: false, untrusted: false }],
  [null, { connection: false, certificate: false, untrusted: false }],
])('%s', (code, { connection, certificate, untrusted }) => {
  expect(isConnectionCode(code)).toBe(connection);
  expect(isCertificateErrorCode(code)).toBe(certificate);
  expect(isUntrustedChainCode(code)).toBe(untrusted);
});

// "Self-signed" matches once it is in lower case and its hyphen is a space. The expiry message
// contains none of the listed parts.
test('a certificate failure without a code is known by its message', () => {
  expect(hasCertificateSignature('Self-signed certificate in chain; see …')).toBe(true);
  expect(hasCertificateSignature('Unable to verify the first certificate')).toBe(true);
  expect(hasCertificateSignature('certificate has expired')).toBe(false);
});

// The rows expect a trailing slash to be dropped and letter case kept.
test.each([
  ['https://api.example/errors/data_too_large', 'data_too_large'],
  ['/errors/No-Access/', 'No-Access'],
  ['/errors/2much', null],
  ['/errors/a/b', null],
  [404, null],
])('the problem %s is %s', (type, code) => expect(extractProblemDetailCode(type)).toBe(code));
