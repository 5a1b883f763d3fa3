import { readFile } from 'node:fs/promises';
import { rootCertificates } from 'node:tls';

/** Where distributions keep the certificates that the computer trusts, its administrator's own among them. */
const BUNDLES = [
  '/etc/ssl/certs/ca-certificates.crt',
  '/etc/pki/tls/certs/ca-bundle.crt',
  '/etc/ssl/ca-bundle.pem',
  '/etc/ssl/cert.pem',
];

/**
 * The certificates that the computer trusts, with those of `SSL_CERT_FILE` in their place and those of
 * `NODE_EXTRA_CA_CERTS` beside them; null when the computer has none of its own.
 */
export async function readSystemCertificates(environment: NodeJS.ProcessEnv): Promise<string | null> {
  const chosen = environment.SSL_CERT_FILE;
  // A file that somebody named must be there: trusting another set would be no answer to a typing error.
  const system = chosen ? await readFile(chosen, 'utf8') : await firstReadable(BUNDLES);
  const extra = environment.NODE_EXTRA_CA_CERTS;
  if (!extra) return system;
  const added = await readFile(extra, 'utf8').catch(() => '');
  return [system ?? rootCertificates.join('\n'), added].join('\n');
}

async function firstReadable(paths: readonly string[]): Promise<string | null> {
  for (const path of paths) {
    const text = await readFile(path, 'utf8').catch(() => null);
    if (text) return text;
  }
  return null;
}
