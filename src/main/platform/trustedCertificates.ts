import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import tls from 'node:tls';

/** Where systems keep the certificates that they trust. */
const SYSTEM_FILES = [
  '/etc/ssl/certs/ca-certificates.crt',
  '/etc/pki/tls/certs/ca-bundle.crt',
  '/etc/ssl/ca-bundle.pem',
  '/etc/ssl/cert.pem',
];

async function readCertificates(): Promise<string[]> {
  // Node.js has it from 22.15 on.
  const { getCACertificates } = tls as { getCACertificates?: (type: 'default' | 'system') => string[] };
  if (getCACertificates) return [...getCACertificates('default'), ...getCACertificates('system')];
  const { NODE_EXTRA_CA_CERTS, SSL_CERT_FILE } = process.env;
  const files = [NODE_EXTRA_CA_CERTS, SSL_CERT_FILE || SYSTEM_FILES.find(existsSync)];
  const texts = files.flatMap((file) => (file ? [readFile(file, 'utf8').catch(() => '')] : []));
  return [...tls.rootCertificates, ...(await Promise.all(texts))];
}

/** Trusts whom Node.js and the system trust. A company's own authority is known to the system alone. */
export const createTrust = async () => tls.createSecureContext({ ca: await readCertificates() });
