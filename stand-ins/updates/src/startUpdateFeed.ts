/*
 * Runs a local HTTPS server that hands out the files of a folder, whole or from a given byte on,
 * and can be told to misbehave. Every request reads the current `trouble` from the feed object
 * that the caller also holds, so a test can change it between two downloads, directly or by a
 * request to `/debug/trouble`. The server makes its own certificate at the start, and `close`
 * deletes it again.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { createReadStream, mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join, normalize } from 'node:path';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';

/**
 * - `unavailable`: answers 503.
 * - `no-ranges`: always sends files from their beginning.
 * - `breaks-off`: closes the connection after 5 MB.
 * - `silent`: sends nothing more after 5 MB.
 */
const TROUBLES = ['unavailable', 'no-ranges', 'breaks-off', 'silent'] as const;
export type Trouble = (typeof TROUBLES)[number];

/**
 * Counted from where the answer starts, not from the beginning of the file.
 */
const TROUBLE_AFTER = 5_000_000;

export interface RunningUpdateFeed {
  url: string;
  trouble: Trouble | undefined;
  /** What was asked for, in order: a path, and the range when there was one. */
  requests: string[];
  /** Leads a packaged program here, and has it accept the certificate. */
  environment: { UPDATE_PUBLISH_URL: string; NODE_EXTRA_CA_CERTS: string };
  certificate: string;
  close(): void;
}

/** Serves a folder of updates as a web server would. */
export async function startUpdateFeed({ folder, port = 0 }: { folder: string; port?: number }) {
  const { key, certificate, certificateFile, remove } = createCertificate();
  const server = createServer({ key, cert: certificate }, (request, response) => {
    // A client that hangs up, or a path that can't be decoded, ends up here and costs just this
    // one connection.
    answer(request, response).catch(() => response.destroy());
  });
  // The port is known only once the server listens; 0 lets the system pick a free one.
  await once(server.listen(port, '127.0.0.1'), 'listening');
  const url = `https://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const feed: RunningUpdateFeed = {
    url,
    trouble: undefined,
    requests: [],
    environment: { UPDATE_PUBLISH_URL: url, NODE_EXTRA_CA_CERTS: certificateFile },
    certificate,
    close() {
      server.close();
      // Without this, answers that `silent` left hanging would keep their connections open.
      server.closeAllConnections();
      remove();
    },
  };

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const { pathname } = new URL(request.url ?? '', url);
    // Comes before the list of requests and the 503, so it is never recorded and can also end
    // `unavailable`.
    if (pathname === '/debug/trouble') {
      const named = (await text(request)).trim();
      // An empty or unknown name clears the trouble.
      feed.trouble = TROUBLES.find((trouble) => trouble === named);
      return response.end(`${feed.trouble ?? 'no trouble'}\n`);
    }
    const { range } = request.headers;
    feed.requests.push(range ? `${pathname} ${range}` : pathname);
    if (feed.trouble === 'unavailable') return response.writeHead(503).end();
    // An encoded `..` shows up only after decoding. As the path starts with a slash, `normalize`
    // drops what would lead above the folder.
    const file = join(folder, normalize(decodeURIComponent(pathname)));
    const size = statSync(file, { throwIfNoEntry: false })?.size;
    if (size === undefined) return response.writeHead(404).end();
    // Understands just the open form `bytes=N-`; any other range gets the file from its beginning.
    const start = feed.trouble === 'no-ranges' ? 0 : Number(/^bytes=(\d+)-$/.exec(range ?? '')?.[1] ?? 0);
    if (start > 0 && start >= size) return response.writeHead(416).end();
    // For 12,000,000 bytes and `bytes=4000000-` this is `bytes 4000000-11999999/12000000`, with a
    // length of 8,000,000. From 0 on it is false, which adds no header and leaves the status at
    // 200.
    const part = start > 0 && { 'Content-Range': `bytes ${start}-${size - 1}/${size}` };
    response.writeHead(part ? 206 : 200, { 'Content-Length': size - start, ...part });
    const hasTrouble = feed.trouble === 'breaks-off' || feed.trouble === 'silent';
    // A short remainder is sent in full even in trouble, so a client that resumes gets done: 12 MB
    // that break off arrive as 5, 5 and 2.
    if (!hasTrouble || size - start <= TROUBLE_AFTER) return pipeline(createReadStream(file, { start }), response);
    // `end` is inclusive, hence the 1. The response stays open afterwards although its
    // Content-Length promised more: `breaks-off` then cuts it, `silent` leaves it waiting.
    await pipeline(createReadStream(file, { start, end: start + TROUBLE_AFTER - 1 }), response, { end: false });
    if (feed.trouble === 'breaks-off') response.destroy();
  }

  return feed;
}

/**
 * Self-signed, and naming the IP address because clients compare it with the one they connect to.
 * Needs `openssl` on the path, and blocks until that is done.
 */
function createCertificate() {
  const folder = mkdtempSync(join(tmpdir(), 'vorn-updates-'));
  const [keyFile, certificateFile] = [join(folder, 'key.pem'), join(folder, 'certificate.pem')];
  const kind = ['-x509', '-newkey', 'ec', '-pkeyopt', 'ec_paramgen_curve:prime256v1', '-nodes', '-days', '30'];
  const name = ['-subj', '/CN=Updates', '-addext', 'subjectAltName=IP:127.0.0.1'];
  execFileSync('openssl', ['req', ...kind, ...name, '-keyout', keyFile, '-out', certificateFile], { stdio: 'pipe' });
  return {
    key: readFileSync(keyFile, 'utf8'),
    certificate: readFileSync(certificateFile, 'utf8'),
    certificateFile,
    remove: () => rmSync(folder, { recursive: true, force: true }),
  };
}
