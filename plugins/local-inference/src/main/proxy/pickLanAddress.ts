/*
 * Picks one IPv4 address from the operating system's network interfaces: internal and link-local
 * ones drop out, the rest are scored by name and range, and the best wins, or undefined when none
 * is left.
 */
import type { networkInterfaces } from 'node:os';

export type NetworkInterfaces = ReturnType<typeof networkInterfaces>;

const CARDS = /^(en|eth|wl|wifi|wi-fi)/i;
const VIRTUAL = /^(lo|utun|tun|awdl|llw|bridge|docker|br-|veth|vmnet|vboxnet|cni|flannel|zt)/i;

function scoreOf(name: string, address: string): number {
  const range = address.startsWith('192.168.')
    ? 3
    : address.startsWith('10.')
      ? 2
      : /^172\.(1[6-9]|2\d|3[01])\./.test(address)
        ? 1
        : 0;
  return range + (CARDS.test(name) ? 10 : 0) - (VIRTUAL.test(name) ? 20 : 0);
}

/** The address at which other computers most likely reach this one. */
export function pickLanAddress(interfaces: NetworkInterfaces): string | undefined {
  const candidates = Object.entries(interfaces).flatMap(([name, addresses = []]) =>
    addresses
      // Some versions of Node.js give the family as a number.
      .filter(({ family }) => family === 'IPv4' || (family as unknown) === 4)
      .filter(({ internal, address }) => !internal && !address.startsWith('169.254.'))
      .map(({ address }) => ({ name, address, score: scoreOf(name, address) })),
  );
  const compareText = (one: string, other: string) => (one === other ? 0 : one < other ? -1 : 1);
  // Ties go to name, then address, so the order of the listing does not matter.
  return candidates.toSorted(
    (one, other) =>
      other.score - one.score || compareText(one.name, other.name) || compareText(one.address, other.address),
  )[0]?.address;
}
