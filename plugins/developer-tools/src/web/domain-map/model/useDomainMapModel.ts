/*
 * Reads the kernel's present state into a plain snapshot and keeps the map's model current in
 * React. The hook reads once for the first render, then a watcher gathers bursts of changes and
 * triggers a fresh read. A new snapshot or a changed switch rebuilds the model; flipping a switch
 * does not read the kernel again.
 */
import { kernelDomainObjectsObject, type PluginSdk } from '@vorn/kernel';
import { useKernel, useSdk } from '@vorn/kernel/react';
import type { RendererKernel } from '@vorn/kernel/window';
import { useEffect, useMemo, useState } from 'react';
import { buildDomainMapModel } from './buildDomainMapModel';
import type { DomainMapModel, DomainMapSnapshot, DomainMapSwitches } from './types';

const GATHER_MS = 250;

export function readDomainMapSnapshot(
  kernel: RendererKernel,
  { domainObjects, pluginId }: PluginSdk,
): DomainMapSnapshot {
  const { discovery } = kernel;
  // Main's subscriptions arrive as the state of a kernel domain object. While that object is
  // missing the list is empty, and the map shows window subscriptions alone.
  const fromMain = domainObjects.get(kernelDomainObjectsObject)?.getState().subscriptions ?? [];
  return {
    plugins: discovery.plugins
      .filter(({ status }) => status === 'resolved')
      .map(({ manifest: { id, displayName, main, web } }) => {
        return { id, name: displayName ?? id, main: main !== undefined, web: web !== undefined };
      }),
    domains: Array.from(discovery.domainObjects, ([id, { owner, definition }]) => {
      const { home, events, description } = definition;
      return { id, owner, home, events: Object.keys(events), ...(description && { description }) };
    }),
    points: Array.from(discovery.extensionPoints, ([id, { owner, definition }]) => {
      return { id, owner, process: definition.implementation?.process ?? 'data' };
    }),
    contributions: discovery.contributions.map(({ pointId, pluginId: contributor }) => {
      return { pointId, pluginId: contributor };
    }),
    subscriptions: [
      ...fromMain.map((record) => ({ ...record, process: 'main' as const })),
      ...kernel.domainObjects.subscriptions().map((record) => ({ ...record, process: 'window' as const })),
    ],
    selfPluginId: pluginId,
    // Asks the kernel at the time of the call, so the answer is that of the moment the model is
    // built, not of the read.
    isProvided: (id) => kernel.domainObjects.isProvided(id),
  };
}

/** Calls back a moment after the first of several changes. */
export function watchDomainMapSources(kernel: RendererKernel, sdk: PluginSdk, onChange: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const trigger = () => {
    // A running timer is kept, not restarted, so steady changes cannot postpone the report:
    // changes at 0, 100 and 200 ms give one call at about 250 ms.
    timer ??= setTimeout(() => {
      // Cleared before the callback, so a change made during it can start the next timer.
      timer = undefined;
      onChange();
    }, GATHER_MS);
  };
  const ends = [
    sdk.domainObjects.track(kernelDomainObjectsObject, {
      added(objects) {
        trigger();
        objects.subscribe(trigger);
      },
      removed: trigger,
    }),
    kernel.domainObjects.onChange(trigger),
    kernel.domainObjects.onSubscriptionsChange(trigger),
    kernel.onPluginStateChange(trigger),
  ];
  // Schedules one report without any change, which picks up what happened between the caller's
  // first read and these subscriptions.
  trigger();
  return () => {
    // A pending timer would otherwise still call back after the watch has ended.
    clearTimeout(timer);
    for (const end of ends) void end();
  };
}

/** What the map shows now. The same model stays until something in it may have changed. */
export function useDomainMapModel(switches: Required<DomainMapSwitches>): DomainMapModel {
  const kernel = useKernel();
  const sdk = useSdk();
  const [snapshot, setSnapshot] = useState(() => readDomainMapSnapshot(kernel, sdk));
  useEffect(
    () => watchDomainMapSources(kernel, sdk, () => setSnapshot(readDomainMapSnapshot(kernel, sdk))),
    [kernel, sdk],
  );
  // Taken apart so that the memo compares four booleans. A switches object made anew on each
  // render would otherwise rebuild the model each time.
  const { includeDomains, includeUnprovided, includePoints, includeAllPlugins } = switches;
  return useMemo(
    () => buildDomainMapModel(snapshot, { includeDomains, includeUnprovided, includePoints, includeAllPlugins }),
    [snapshot, includeDomains, includeUnprovided, includePoints, includeAllPlugins],
  );
}
