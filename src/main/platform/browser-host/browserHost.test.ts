/*
 * Covers the rules for guest pages from small to large: loopback detection and zoom steps as plain
 * functions, then the request verdicts and reported addresses through a GuestBrowserHost on a
 * FakeShell. Requests and states are written by hand, so no browser runs.
 */
import { pageUrlOf } from '@vorn/addresses';
import type { Guest, GuestRules } from '@vorn/desktop-shell';
import { FakeShell } from '@vorn/desktop-shell/testing';
import { expect, test } from 'vitest';
import { GuestBrowserHost, nameOf } from './GuestBrowserHost';
import { isLoopbackUrl } from './isLoopbackUrl';
import { nextZoomStep } from './zoomSteps';

test.each([
  ['http://localhost./', true],
  ['http://app.localhost/', true],
  ['http://127.0.0.1:3000/', true],
  ['http://127.1/', true],
  ['http://[::1]/', true],
  ['http://[::ffff:127.0.0.1]/', true],
  ['http://0.0.0.0/', true],
  ['http://128.0.0.1/', false],
  ['http://localhost.example.com/', false],
  ['null', false],
])('%s leads to this computer: %s', (url, expected) => {
  expect(isLoopbackUrl(url)).toBe(expected);
});

test.each([
  [1, 1, 1.1],
  [1, -1, 0.9],
  [1.05, 1, 1.1],
  [5, 1, 5],
  [0.25, -1, 0.25],
] as const)('from a zoom of %d in direction %d comes %d', (factor, direction, expected) => {
  expect(nextZoomStep(factor, direction)).toBe(expected);
});

const WEB = 'https://example.com/';
const LOCAL = 'http://localhost:3000/';
/**
 * Written as a page URL because the host turns such URLs back into addresses before judging them.
 */
const FILE = pageUrlOf('vorn-file://local/w/index.html');

// The same loopback address is refused as part of a site's page but allowed as a page to go to.
// Without askedBy no page is asking, so the check of where pages may lead is skipped.
test.each([
  ['a site', 'looks at this computer', { url: `${LOCAL}a.png`, isPage: false, askedBy: WEB }, 'refuse'],
  ['a page of this computer', 'loads its own', { url: `${LOCAL}a.png`, isPage: false, askedBy: LOCAL }, 'allow'],
  ['a site', 'looks at a file', { url: FILE, isPage: false, askedBy: WEB }, 'refuse'],
  ['a site', 'leads to a file', { url: FILE, isPage: true, askedBy: WEB }, 'refuse'],
  ['a site', 'leads to this computer', { url: LOCAL, isPage: true, askedBy: WEB }, 'allow'],
  ['a file', 'leads to a site', { url: WEB, isPage: true, askedBy: FILE }, 'refuse'],
  ['the person', 'goes from a file to a site', { url: WEB, isPage: true, askedBy: undefined }, 'allow'],
])('%s %s', async (_who, _what, request, verdict) => {
  const shell = new FakeShell();
  new GuestBrowserHost({ guests: shell.guests, attachMenu: () => () => {} }).initialize();
  // The verdict may be a plain value or a promise; await takes both.
  expect(await (shell.guests.rules as GuestRules).decide(request)).toBe(verdict);
});

test.each([
  ['https://example.com/', 'example.com'],
  ['https://example.com/guide/', 'example.com/guide'],
  [pageUrlOf('vorn-file://local/w/my%20site.html?a=/b#c'), 'my site.html'],
])('without a title %s is called %s', (url, name) => {
  expect(nameOf(url)).toBe(name);
});

const long = 'a'.repeat(32_768);

// The query and fragment go first. Only when the path alone is still too long is the address cut
// back to its site, as in the third case.
test.each([
  ['its query', `${WEB}found?q=${long}`, `${WEB}found`],
  ['what follows "#"', `${LOCAL}#${long}`, LOCAL],
  ['its path', `${WEB}${long}?q=1`, WEB],
  ["a file's query", pageUrlOf(`vorn-file://local/w/index.html?q=${long}`), 'vorn-file://local/w/index.html'],
])('a page whose address is too long for %s keeps its site', async (_what, url, shown) => {
  const shell = new FakeShell();
  const state = { url, title: '', isLoading: false, canGoBack: false, canGoForward: false, zoomFactor: 1 };
  // Holds just what attach reads while it sets up and reports the first state.
  const guest: Partial<Guest> = {
    id: 1,
    state: { ...state, failure: undefined },
    on: () => () => {},
    loadIcon: async () => undefined,
  };
  shell.guests.pages.set(1, guest as Guest);
  const told: string[] = [];
  const host = new GuestBrowserHost({ guests: shell.guests, attachMenu: () => () => {} });
  await host.attach(1, (state) => void told.push(state.url));
  // One report is expected: the missing icon equals the empty one already told, so the favicon
  // refresh adds none.
  expect(told).toEqual([shown]);
});
