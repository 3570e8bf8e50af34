/*
 * Builds the plugin's main entry, which on registration hands `provideBoard` the readers of the
 * two earlier boards. A reader answers null when there is no file.
 */
import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { definePlugin, hostServicesOf, ifMissing, type PluginEntry } from '@vorn/kernel';
import type { EarlierBoards, ReadEarlierBoard } from './boardFile';
import { provideBoard } from './provideBoard';

/** Reads a file below the folder that holds the storage of all plugins. */
const readerOf =
  (file: string): ReadEarlierBoard =>
  (sdk) =>
    readFile(join(dirname(hostServicesOf(sdk).storage.dir), file), 'utf8').catch(ifMissing(null));

/**
 * Both paths start beside this plugin's own storage folder, not inside it.
 */
const earlierBoards: EarlierBoards = {
  readPreviousBoard: readerOf('vorn.board/board.json'),
  readOriginBoard: readerOf('vorn-ui/workspace-board.json'),
};

/**
 * Tests pass their own readers here and so leave the real files alone.
 */
export const createWorkspaceBoardMainPlugin = (earlier: EarlierBoards = earlierBoards): PluginEntry =>
  definePlugin({ register: (sdk) => provideBoard(sdk, earlier) });
