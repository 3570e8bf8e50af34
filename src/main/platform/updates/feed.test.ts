/*
 * Checks the update feed from three sides: choosing a package from a list of releases, building
 * addresses, and accepting or refusing JSON documents. The tests call the functions directly with
 * small texts and objects, so nothing is fetched. Each table starts from valid values and spoils
 * one part, which ties the outcome to that part.
 */
import { expect, it } from 'vitest';
import { releaseManifestUrl, releaseNotesUrl, updateFeedUrl } from './feedAddresses';
import { ReleaseManifest, ReleaseNotesDocument } from './feedDocuments';
import { parseReleasesFile } from './parseReleasesFile';

const SHA = 'a'.repeat(40);
/**
 * The defaults make a valid entry, so a case names only what it wants different.
 */
const line = (name: string, size: number | string = 5, sha = SHA) => `${sha} ${name} ${size}`;

// By letters 1.2.0 would come after 1.10.0, hence the first case. The size limit is tested on both
// sides: 2 ** 32 is still taken, one byte more is not.
it.each([
  ['the newest by number, not by letters', [line('App-1.2.0-full.nupkg'), line('App-1.10.0-full.nupkg')], '1.10.0'],
  ['no part of a package', [line('App-1.11.0-delta.nupkg'), line('App-1.2.0-full.nupkg')], '1.2.0'],
  ['nothing of another name', [line('App-Beta-1.3.0-full.nupkg'), line('Other-1.3.0-full.nupkg')], undefined],
  ['no damaged lines', [line('App-1.3.0-full.nupkg', 5, SHA.slice(1)), line('App-1.2.0-full.nupkg', 0)], undefined],
  ['nothing too large', [line('App-1.3.0-full.nupkg', 2 ** 32 + 1), line('App-1.2.0-full.nupkg', 2 ** 32)], '1.2.0'],
  ['a preview before its release', [line('App-1.3.0-rc.1-full.nupkg'), line('App-1.3.0-full.nupkg')], '1.3.0'],
])('takes from a list of releases %s', (_what, lines, version) => {
  expect(parseReleasesFile(lines.join('\n'), 'App')?.version).toBe(version);
  // The same list with a byte order mark, Windows line ends and an empty last line must give the
  // same version.
  expect(parseReleasesFile(`\uFEFF${lines.join('\r\n')}\r\n`, 'App')?.version).toBe(version);
});

it('finds everything below the address that updates are published at, which must be safe', () => {
  // The capital letter and the two slashes at the end must both be gone from the results.
  const url = 'https://Updates.example/here//';
  expect(updateFeedUrl('stable', url, 'linux', 'x64')).toBe(
    'https://updates.example/here/vorn-zudovuz/latest/linux/x64',
  );
  expect(releaseManifestUrl('preview', url)).toBe('https://updates.example/here/vorn-zudovuz/preview/latest.json');
  expect(releaseNotesUrl('stable', url, '1.0.0+a')).toMatch(/latest\/release-notes\/1\.0\.0%2Ba\.json$/);
  expect(releaseManifestUrl('stable', undefined)).toBeUndefined();
  expect(() => releaseNotesUrl('stable', 'http://updates.example')).toThrow('UPDATE_PUBLISH_URL must use HTTPS.');
});

const download = { platform: 'linux', arch: 'x64', type: 'deb', fileName: 'a.deb', url: 'u', size: 1, sha256: 'f' };
/**
 * Has no additionalDownloads, so these cases also rely on its default.
 */
const manifest = { schemaVersion: 1, track: 'stable', version: '1.2.0', publishedAt: 'today', releaseNotesUrl: 'n' };

// The last column counts the downloads that remain; undefined means that the whole manifest was
// refused. Only an entry that names its platform and type can be passed over as unknown.
it.each([
  ['a system that is not known yet', [download, { platform: 'freebsd', type: 'pkg' }], 1],
  ['a known package without its digest', [{ ...download, sha256: undefined }], undefined],
  ['an entry that names no system', [download, { type: 'deb' }], undefined],
])('reads a manifest with %s', (_what, downloads, count) => {
  expect(ReleaseManifest.safeParse({ ...manifest, downloads }).data?.downloads.length).toBe(count);
});

it('refuses release notes without end', () => {
  // String receives the empty slot first, so this makes fifty times the text 'undefined', which is
  // not empty and therefore valid as an item.
  const notes = { ...manifest, title: 'T', bodyMarkdown: '', items: Array.from({ length: 50 }, String) };
  expect(ReleaseNotesDocument.safeParse(notes).success).toBe(true);
  expect(ReleaseNotesDocument.safeParse({ ...notes, items: [...notes.items, 'one more'] }).success).toBe(false);
});
