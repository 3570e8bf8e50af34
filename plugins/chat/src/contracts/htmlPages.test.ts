/*
 * Checks the contract helpers for the agent's HTML pages: file names made from titles, recognition
 * of the tool's names, parsing of call arguments and the clamping of frame heights. The cases sit
 * at the edges, where a name is empty, reserved or too long.
 */
import { expect, test } from 'vitest';
import { clampFrameHeight, isHtmlRenderTool, pageFileName, parseHtmlRenderInput } from './htmlPages';

test.each([
  ['Sales: Q1/Q2', 'Sales Q1 Q2'],
  ['///...', 'Page'],
  ['..hidden. ', 'hidden'],
  ['a\n\tb', 'a b'],
  ['CON', 'CON page'],
  ['com1.x', 'com1 page.x'],
  ['console', 'console'],
  ['x'.repeat(300), 'x'.repeat(120)],
])('a page titled %j is saved as %j', (title, name) => {
  expect(pageFileName(title)).toBe(name);
});

test('the page tool is known by its present and its earlier name', () => {
  expect(['zudovuz_chat_html_render', 'zudovuz_vorn_ui_html_render', 'html_render'].map(isHtmlRenderTool)).toEqual([
    true,
    true,
    false,
  ]);
});

test('a call that is still being written shows no page', () => {
  // `title` is required, so arguments that hold just `html` fail the schema and give undefined.
  expect(parseHtmlRenderInput({ html: '<p>' })).toBeUndefined();
  expect(parseHtmlRenderInput({ html: '<p>', title: ' Chart ' })).toEqual({ html: '<p>', title: 'Chart' });
});

test('a frame is never lower than 80 nor higher than 2000 pixels', () => {
  expect([79.6, 500.4, 5000].map(clampFrameHeight)).toEqual([80, 500, 2000]);
});
