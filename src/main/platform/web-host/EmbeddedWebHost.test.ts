/*
 * Sends handmade requests to EmbeddedWebHost.handle and looks at status, headers and text of the
 * answers, without a web server. One host over a temporary folder serves all the tests. The last
 * test adds a scheme to it and takes it away again.
 */
import { createHash } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { EmbeddedHost } from '@vorn/kernel';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { EmbeddedWebHost } from './EmbeddedWebHost';

let folder: string;
let host: EmbeddedWebHost;
/**
 * One page has no security profile and the other two have different ones, so the tests can compare
 * all three treatments.
 */
const embeddedHosts: EmbeddedHost[] = [
  {
    host: 'mcp-app',
    documents: { '/widget.html': '<p>', '/render.html': '<p>', '/output.html': '<p>' },
    securityProfiles: { '/render.html': 'html-render-content', '/output.html': 'active-untrusted-content' },
  },
];

beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'pages-'));
  mkdirSync(join(folder, 'assets'));
  // Two inline scripts, one of them in capitals and with a space in its tag, surround one with a
  // src, which must not add a hash. The title is there to be replaced.
  writeFileSync(
    join(folder, 'index.html'),
    '<title>Any</title><script>a()</script><script src="/x.js"></script><SCRIPT >b()</SCRIPT>',
  );
  host = new EmbeddedWebHost({
    rendererRoot: folder,
    title: 'Vorn Dev',
    embeddedHosts: () => embeddedHosts,
    framedHosts: ['mcp-app'],
  });
});
afterAll(() => rmSync(folder, { recursive: true }));

const get = (url: string) => host.handle(new Request(url));
const policyOf = async (url: string) => (await get(url)).headers.get('Content-Security-Policy') ?? '';

test('the policy names exactly the inline scripts of the page, in order, and the embedded hosts', async () => {
  const policy = await policyOf('http://app.localhost/');
  // A hash covers exactly the text between the tags, so 'a()' and 'b()' are hashed without
  // anything around them.
  const hashes = ['a()', 'b()'].map((text) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`);
  expect(policy).toContain(`script-src 'self' ${hashes.join(' ')} 'wasm-unsafe-eval';`);
  expect(policy).toContain("frame-src 'self' blob: http://mcp-app.localhost;");
});

test("the page has the program's name before any script runs", async () => {
  expect(await (await get('http://app.localhost/')).text()).toContain('<title>Vorn Dev</title>');
});

// A folder, a climb out of the root by encoded slashes, a broken percent sequence, a null
// character and a missing file. Each must be answered with 404; a thrown error would fail the
// test.
test.each(['/assets/', '/..%2F..%2Fetc/passwd', '/%E0%A4%A', '/a%00b', '/missing.js'])(
  '%s is not found',
  async (path) => {
    expect((await get(`http://app.localhost${path}`)).status).toBe(404);
  },
);

test('a page of an embedded host may only be framed by ours; rendered HTML may reach nothing', async () => {
  expect(await policyOf('http://mcp-app.localhost/widget.html')).toContain('frame-ancestors http://app.localhost');
  const rendered = await policyOf('http://mcp-app.localhost/render.html');
  expect(rendered).toContain("connect-src 'none'");
  expect(rendered).toContain("frame-src 'none'");
  // output.html has a profile too, but not the one for rendered HTML, so it is not in this list.
  expect(host.renderedHtmlPages()).toEqual(['http://mcp-app.localhost/render.html']);
  expect((await get('http://unknown.localhost/')).status).toBe(404);
});

test('for content of strangers the browser connects ahead only to where its policy leads', async () => {
  const allowed = async (page: string) =>
    (await get(`http://mcp-app.localhost${page}`)).headers.get('Connection-Allowlist');
  expect(await allowed('/output.html')).toBe(
    '(response-origin "https://cdn.bokeh.org/*" "https://cdn.holoviz.org/*" "http://127.0.0.1:*/*");redirects=allow',
  );
  expect(await allowed('/widget.html')).toBeNull();
});

test("a plugin's own scheme gets its own address and its answer unchanged", async () => {
  let asked = '';
  host.registerFeatureScheme('vorn-git', (request) => {
    asked = request.url;
    return new Response('patch');
  });
  // The part after '/-/' becomes the scheme and the rest its address, with the query still encoded
  // as it came.
  const answer = await get('http://app.localhost/-/vorn-git/diff/patch?cwd=%2Fw');
  expect(asked).toBe('vorn-git://diff/patch?cwd=%2Fw');
  // Answers of a scheme's handler are returned before the security headers are added.
  expect(answer.headers.has('Content-Security-Policy')).toBe(false);
  host.unregisterFeatureScheme('vorn-git');
  // Once the scheme is unregistered, the same path finds no handler and ends in 404.
  expect((await get('http://app.localhost/-/vorn-git/diff/patch')).status).toBe(404);
});
