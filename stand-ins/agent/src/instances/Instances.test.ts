/*
 * Checks when Instances lets go of MCP connections: not when a reload finds the same servers
 * configured, but once their folder is gone. Both tests use real folders and fake time, and watch
 * `close` on the prototype, because the connections are made out of their reach.
 */
import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { McpConnection } from '../mcp/McpConnection';
import { createFolder } from '../testing/testAgent';
import { Instances } from './Instances';

/** The instances of an agent with one MCP server, which does not start. */
function createInstances() {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const close = vi.spyOn(McpConnection.prototype, 'close');
  onTestFinished(() => close.mockRestore());
  const entry = { command: 'true', enabled: false };
  const { path, write } = createFolder({ 'vorn.jsonc': JSON.stringify({ mcp: { own: entry } }) });
  const events = { publish: vi.fn() };
  const instances = new Instances(events as never, { VORN_CONFIG_DIR: path, XDG_CONFIG_HOME: path }, {} as never);
  return { instances, events, write, close };
}

test('a skill that a chat has written ends no MCP server with which another one works', () => {
  const { instances, events, write, close } = createInstances();
  const folders = [createFolder().path, createFolder().path];
  for (const folder of folders) instances.get(folder);
  write({ 'skills/own/SKILL.md': 'Mine' });
  // One outdated folder makes disposeAll reload both, hence two events.
  instances.disposeOutdated();
  expect(events.publish).toHaveBeenCalledTimes(2);
  vi.advanceTimersByTime(60_000);
  expect(close).not.toHaveBeenCalled();
});

test('a folder has its MCP servers from when it is made until it has gone', async () => {
  const { instances, close } = createInstances();
  const worktree = join(createFolder().path, 'worktree');
  const servers = async () => Object.keys(await instances.get(worktree).mcp.status());
  // An instance without its folder is not kept, so the call after mkdirSync builds a new one and
  // finds the server.
  expect(await servers()).toEqual([]);
  mkdirSync(worktree);
  expect(await servers()).toEqual(['own']);
  rmSync(worktree, { recursive: true });
  instances.disposeOutdated();
  // Moves the clock well on, so that a close that was put off happens before the check.
  vi.advanceTimersByTime(60_000);
  expect(close).toHaveBeenCalledOnce();
  expect(await servers()).toEqual([]);
});
