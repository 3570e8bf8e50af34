/*
 * Checks where the builder puts its head content, what it lets through from the theme, and how a
 * saved page differs from one in a frame. Most checks run on plain strings, with no browser to
 * parse the result.
 */
import { expect, test } from 'vitest';
import { buildHtmlPageDocument } from './buildHtmlPageDocument';

/**
 * Holds a value that tries to close the rule and the element, and a name that is no custom
 * property.
 */
const theme = { appearance: 'dark' as const, variables: { '--card': 'red;}</style>', 'not a name': 'x' } };

/** The page with a sign in place of what is put into it. */
const shape = (html: string) =>
  buildHtmlPageDocument(html, theme).replace(/(<meta [^>]*>)*<style id="vorn[^]*?<\/script>/, '★');

test.each([
  ['<p>x', '<!doctype html><head>★</head><p>x'],
  ['<html lang="en"><p>x', '<html lang="en"><head>★</head><p>x'],
  ['\n<!DOCTYPE html><header>x', '\n<!DOCTYPE html><head>★</head><header>x'],
  [
    '<!-- <head> --><script>"<head>"</script><HEAD class="a">x',
    '<!-- <head> --><script>"<head>"</script><HEAD class="a">★x',
  ],
  [
    '<template><template></template><head></template><html>x',
    '<template><template></template><head></template><html><head>★</head>x',
  ],
])('%j becomes %j', (html, expected) => {
  expect(shape(html)).toBe(expected);
});

test('a value of the theme cannot end the style element', () => {
  const page = buildHtmlPageDocument('<p>', theme);
  // Only ; { } < > are taken out, so 'red;}</style>' becomes 'red/style'.
  expect(page).toContain(':root{color-scheme:dark;--card:red/style;}');
  expect(page).not.toContain('not a name');
});

test('a page brings its own charset only where the browser looks for it', () => {
  // The 4096 blanks push the second page's own charset past the part that is searched, so the
  // builder adds one and two are counted.
  const count = (html: string) => buildHtmlPageDocument(html, theme).match(/<meta charset/g)?.length;
  expect([count('<head><meta charset="utf-8">'), count(`<head>${' '.repeat(4096)}<meta charset="utf-8">`)]).toEqual([
    1, 2,
  ]);
});

test('a saved page begins with its policy and holds no script of the program', () => {
  const page = buildHtmlPageDocument('<!doctype html><html><head></head><p>x', theme, { standalone: true });
  expect(page).toMatch(
    /^<!doctype html><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="default-src 'none'; /,
  );
  // The bridge script is for framed pages only.
  expect(page).not.toContain('<script');
});
