import { existsSync, readFileSync } from 'node:fs';
import tls, { type SecureContext } from 'node:tls';

/** Where systems keep the certificates that they trust. */
const SYSTEM_FILES = [
  '/etc/ssl/certs/ca-certificates.crt',
  '/etc/pki/tls/certs/ca-bundle.crt',
  '/etc/ssl/ca-bundle.pem',
  '/etc/ssl/cert.pem',
];

function readCertificates(): string[] {
  // Node.js has it from 22.15 on.
  const { getCACertificates } = tls as { getCACertificates?: (type: 'default' | 'system') => string[] };
  if (getCACertificates) return [...getCACertificates('default'), ...getCACertificates('system')];
  const { NODE_EXTRA_CA_CERTS, SSL_CERT_FILE } = process.env;
  const files = [NODE_EXTRA_CA_CERTS, SSL_CERT_FILE || SYSTEM_FILES.find(existsSync)];
  return [...tls.rootCertificates, ...files.map(readIfPossible)];
}

function readIfPossible(file: string | undefined): string {
  try {
    return file ? readFileSync(file, 'utf8') : '';
  } catch {
    return '';
  }
}

/** Trusts whom Node.js and the system trust. A company's own authority is known to the system alone. */
export const createTrust = (): SecureContext => tls.createSecureContext({ ca: readCertificates() });
