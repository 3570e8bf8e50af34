/*
 * Checks which permission requests are answered for the person, and how the overall mode follows
 * from being signed in. Each table row gives the metadata, the situation and the expected answer,
 * which `%4$s` prints in the test's name.
 */
import { expect, test } from 'vitest';
import { autoApproveMode, shouldAutoApprove } from './autoApprove';

const auto = { mode: 'auto', signedIn: true, matchesSignInTool: false } as const;
/**
 * The tool matches here already, so a row only has to set `signedIn` to false to get the approval.
 */
const manual = { mode: 'manual', signedIn: true, matchesSignInTool: true } as const;

test.each([
  ['an ordinary request in auto mode', {}, auto, true],
  ['an ordinary request in manual mode', {}, manual, false],
  ['a tool that needs an account, while nobody is signed in', {}, { ...manual, signedIn: false }, true],
  ['a way out of the sandbox', { sandboxEscalation: true }, auto, false],
  ['protected configuration', { configProtected: true }, { ...manual, signedIn: false }, false],
  ["a skill's shell command", { skillShell: true }, auto, false],
  ['a flag that is only a text', { skillShell: 'true' }, auto, true],
])('%s: answered for the person: %4$s', (_, metadata, situation, answered) => {
  expect(shouldAutoApprove(metadata, situation)).toBe(answered);
});

test('signing in ends the approval that only tools with an account had', () => {
  const mode = (signedIn: boolean) => autoApproveMode({ mode: 'manual', signedIn, hasSignInTools: true });
  expect([mode(false), mode(true)]).toEqual(['sign-in-only', 'off']);
});
