/*
 * Checks the marketplace's contracts without a running app: which configuration an MCP server
 * gets, which install commands and hints are offered, and which input the schemas accept. The
 * presence of tools is passed in as a function, so the results do not depend on the computer that
 * runs the tests.
 */
import { expect, test } from 'vitest';
import { MarketplaceItem, mcpConfigContent } from './items';
import { marketplaceObject } from './marketplace';
import { installCommands, runtimeInstallHint } from './runtimes';

test('an MCP server is installed with the configuration of the chosen method', () => {
  const methods = [
    { name: 'npx', content: 'by npx' },
    { name: 'docker', content: 'by docker' },
  ];
  expect(mcpConfigContent({ content: methods }, 'docker')).toBe('by docker');
  // An unknown method name falls back to the first method, just as no name does.
  expect(mcpConfigContent({ content: methods }, 'other')).toBe('by npx');
  expect(mcpConfigContent({ content: methods })).toBe('by npx');
  expect(mcpConfigContent({ content: 'the only one' }, 'docker')).toBe('the only one');
});

// On darwin, npx yields its command line only when brew is present. The name constructor, which
// plain objects inherit, must match no runtime.
test.each([
  ['npm', 'linux', [], []],
  ['npx', 'darwin', [], []],
  ['npx', 'darwin', ['brew'], ['brew install node']],
  ['uvx', 'win32', [], [expect.stringMatching(/^powershell /)]],
  ['constructor', 'linux', [], []],
])('%s on %s with %j', (command, platform, present: string[], expected) => {
  expect(installCommands(command, platform, (tool) => present.includes(tool))).toEqual(expected);
});

test('where to find what is missing', () => {
  expect(runtimeInstallHint('docker')?.name).toBe('Docker');
  expect(runtimeInstallHint('deno')).toBeUndefined();
});

test('only plain command names are looked for, and not too many', () => {
  const accepts = (commands: string[]) => marketplaceObject.methods.checkCommands.input.safeParse({ commands }).success;
  const many = (count: number) => Array.from({ length: count }, (_, index) => `tool-${index}`);
  // Sixteen commands are the most that pass. The other two fail on the space and on the slash.
  expect([accepts(many(16)), accepts(many(17)), accepts(['rm -rf']), accepts(['../x'])]).toEqual([
    true,
    false,
    false,
    false,
  ]);
});

test('an item must come from an address', () => {
  const skill = { type: 'skill', id: 's', name: 'S', description: '', category: 'c', githubUrl: 'https://a.example/s' };
  expect(MarketplaceItem.safeParse({ ...skill, content: 'https://a.example/s.zip' }).success).toBe(true);
  expect(MarketplaceItem.safeParse({ ...skill, content: './s.zip' }).success).toBe(false);
});
