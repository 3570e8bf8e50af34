/*
 * Builds a main kernel for tests out of short plugin descriptions. `testPlugin` turns each into a
 * bundled registration with a minimal manifest, and the given host parts are laid over `testHost`.
 * Starting the kernel is left to the caller.
 */
import type { Logger } from '../../logger';
import type { PluginRegistration } from '../../manifest/registrations';
import type { PluginManifestInput } from '../../manifest/schema';
import type { PluginEntry } from '../../sdk/types';
import { testHost } from '../../testing/testHost';
import { createMainKernel, type MainKernelOptions } from '../createMainKernel';
import type { MainKernelHost } from '../MainKernelHost';

interface TestPlugin extends Partial<PluginEntry> {
  id: string;
  /** Contributions by extension point. */
  contributes?: Record<string, Record<string, unknown>[]>;
  manifest?: Partial<PluginManifestInput>;
}

/**
 * `manifest` is spread last and not merged deeply: a `contributes` in it replaces the one built
 * from the shorthand. Without a `register` of its own the plugin gets one that does nothing.
 */
export function testPlugin({ id, contributes, manifest, ...entry }: TestPlugin): PluginRegistration<PluginEntry> {
  return {
    source: 'bundled',
    manifest: {
      manifestVersion: 1,
      id,
      displayName: id,
      version: '1.0.0',
      ...(contributes && { contributes: { extensions: contributes } }),
      ...manifest,
    },
    entry: { register: () => {}, ...entry },
  };
}

/** A main kernel without a program around it, and what it logged. */
export function createTestKernel(
  plugins: TestPlugin[] = [],
  host: Partial<MainKernelHost> = {},
  options: Partial<Omit<MainKernelOptions, 'host'>> = {},
) {
  // Filled as the kernel runs, with the messages of warnings and errors only; an error object
  // passed along is dropped.
  const log: string[] = [];
  const write = (message: string) => void log.push(message);
  const logger: Logger = { debug: () => {}, info: () => {}, warn: write, error: write };
  const kernel = createMainKernel({
    registrations: plugins.map(testPlugin),
    logger,
    host: {
      ...testHost,
      ...host,
    },
    ...options,
  });
  return { kernel, log };
}
