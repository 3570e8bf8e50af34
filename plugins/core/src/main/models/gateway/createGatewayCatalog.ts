/*
 * Decides when the gateway is asked again; details and their time live with the caller, and only
 * the running request is held here.
 */
import type { ModelsState } from '../../../contracts';
import { fetchGatewayDetails } from './fetchGatewayDetails';

const FRESH_FOR_MS = 300_000;

interface GatewayCatalogOptions {
  fetch: typeof fetch;
  now: () => number;
  read: () => ModelsState['gatewayCatalog'];
  write: (catalog: ModelsState['gatewayCatalog']) => void;
}

/** Keeps the gateway's model details; asks again only when they are old. */
export function createGatewayCatalog({ fetch, now, read, write }: GatewayCatalogOptions) {
  let running: Promise<void> | undefined;

  const load = async () => write({ details: await fetchGatewayDetails(fetch), fetchedAt: now() });

  return {
    async refresh(): Promise<void> {
      const { fetchedAt } = read();
      // Null means never fetched. At exactly 300,000 ms the details are already old.
      if (fetchedAt !== null && now() - fetchedAt < FRESH_FOR_MS) return;
      // Simultaneous callers share one request, and clearing it after a failure too lets the next
      // call try again.
      running ??= load().finally(() => (running = undefined));
      await running;
    },
  };
}
