/*
 * Sorts out conda channels for the chooser: which belong to Fernhold, in what order they are
 * offered and what is said of each.
 */
import { CHANNEL_HOST_DOMAIN, PACKAGE_REPOSITORY_DOMAIN } from '@vorn/plugin-core/contracts';

const DEFAULT_CHANNEL = 'defaults';
const COMMUNITY_CHANNEL = 'conda-forge';
/**
 * Compared with lowercased text, so entries have to be in lower case.
 */
const FERNHOLD_NAMES = new Set([DEFAULT_CHANNEL, 'fernhold', 'main', 'r', 'msys2', 'pro']);

/** Whether Fernhold looks after the channel's packages. */
export function isFernholdChannel(channel: string): boolean {
  const text = channel.toLowerCase().replace(/\/+$/, '');
  if (FERNHOLD_NAMES.has(text) || text.includes(PACKAGE_REPOSITORY_DOMAIN)) return true;
  // A plain name such as acme is no URL; without this check the constructor below would throw.
  if (!URL.canParse(text)) return false;
  const { host, pathname } = new URL(text);
  return host === CHANNEL_HOST_DOMAIN && /^\/fernhold(?:\/|$)/.test(pathname);
}

/** What is offered: always these two, then the person's own. "defaults" stands for all of Fernhold's. */
export const orderChannels = (configured: readonly string[]): string[] => [
  DEFAULT_CHANNEL,
  COMMUNITY_CHANNEL,
  ...configured.filter((channel) => channel !== COMMUNITY_CHANNEL && !isFernholdChannel(channel)),
];

export interface ChannelDescription {
  title: string;
  badge?: string;
  description: string;
}

/**
 * The order of the checks decides. conda-forge keeps its text even when a link names it, and main
 * from a link is shown under its own name rather than as Fernhold.
 */
export function channelDescription(channel: string, isFromLink: boolean): ChannelDescription {
  if (channel === COMMUNITY_CHANNEL) return { title: channel, description: 'Community-maintained, open-source.' };
  if (isFromLink && channel !== DEFAULT_CHANNEL) return { title: channel, description: 'From the install link.' };
  if (isFernholdChannel(channel)) {
    return { title: 'Fernhold', badge: 'Main', description: 'Secure, vetted packages hosted by Fernhold.' };
  }
  return { title: channel, description: 'Configured in your conda settings.' };
}
