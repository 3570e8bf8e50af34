import { describe, expect, it, test } from 'vitest';
import { localFilePathFromUrl, localFileUrlFromPath, normalizeBrowserUrl, normalizeWebUrl } from './urls';

describe('a typed address', () => {
  test.each([
    [' localhost:3000 ', 'http://localhost:3000/'],
    ['LOCALHOST', 'http://localhost/'],
    ['127.0.0.1:8080/a?b', 'http://127.0.0.1:8080/a?b'],
    ['[::1]:3000/x', 'http://[::1]:3000/x'],
    ['localhost:3000/login?next=http://x', 'http://localhost:3000/login?next=http://x'],
    ['localhost.example.com', 'https://localhost.example.com/'],
    ['example.com/?from=https://a.b', 'https://example.com/?from=https://a.b'],
    ['HTTP://example.com', 'http://example.com/'],
    ['vorn-file://local/a.html', 'vorn-file://local/a.html'],
  ])('%s opens %s', (typed, url) => {
    expect(normalizeBrowserUrl(typed)).toBe(url);
  });

  test.each([
    ['  ', 'Enter a URL.'],
    ['https://', 'Enter a valid URL.'],
    ['javascript:alert(1)', 'Enter a valid URL.'],
    ['file:///etc/passwd', 'Only HTTP and HTTPS URLs are supported.'],
    ['ftp://example.com', 'Only HTTP and HTTPS URLs are supported.'],
    [`example.com/?q=${'ä'.repeat(6000)}`, 'This address is too long.'],
  ])('%j is refused: %s', (typed, message) => {
    expect(() => normalizeBrowserUrl(typed)).toThrow(message);
  });

  it('reaches a local file only when the user typed it', () => {
    expect(() => normalizeWebUrl('vorn-file://local/etc/passwd')).toThrow('Only HTTP and HTTPS URLs are supported.');
  });
});

describe('the address of a local file', () => {
  test.each([
    ['/home/me/my page#1 100%.html', false, '/home/me/my page#1 100%.html'],
    ['/home/me/back\\slash.html', false, '/home/me/back\\slash.html'],
    ['C:\\Sites\\index.html', true, 'C:/Sites/index.html'],
    ['C:/Sites/index.html', true, 'C:/Sites/index.html'],
  ])('leads back to %s', (path, isWindows, back) => {
    expect(localFilePathFromUrl(localFileUrlFromPath(path), isWindows)).toBe(back);
  });

  it('keeps the slash before a drive letter where there are no drives', () => {
    expect(localFilePathFromUrl('vorn-file://local/C%3A/a', false)).toBe('/C:/a');
  });

  test.each(['vorn-file://other/a', 'https://local/a', 'vorn-file://local/%00', 'vorn-file://local/%zz', 'a'])(
    '%s is none',
    (url) => {
      expect(localFilePathFromUrl(url, false)).toBeUndefined();
    },
  );
});
