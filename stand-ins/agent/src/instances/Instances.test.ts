import { expect, onTestFinished, test, vi } from 'vitest';
import { McpConnection } from '../mcp/McpConnection';
import { createFolder } from '../testing/testAgent';
import { Instances } from './Instances';

test('a skill that a chat has written ends no MCP server with which another one works', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const close = vi.spyOn(McpConnection.prototype, 'close');
  const { path, write } = createFolder({ 'vorn.jsonc': '{ "mcp": { "own": { "command": "true" } } }' });
  const events = { publish: vi.fn() };
  const instances = new Instances(events as never, { VORN_CONFIG_DIR: path, XDG_CONFIG_HOME: path }, {} as never);
  const folders = [createFolder().path, createFolder().path];
  for (const folder of folders) instances.get(folder);
  write({ 'skills/own/SKILL.md': 'Mine' });
  instances.disposeOutdated();
  expect(events.publish).toHaveBeenCalledTimes(2);
  vi.advanceTimersByTime(60_000);
  expect(close).not.toHaveBeenCalled();
});
