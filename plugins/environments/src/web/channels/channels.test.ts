/*
 * Pins down which channels count as Fernhold's, what the chooser offers and how each channel is
 * described.
 */
import { expect, test } from 'vitest';
import { channelDescription, isFernholdChannel, orderChannels } from './channels';

// The address ending in fernholder guards the path check: a longer name that merely begins the
// same must not match.
test.each([
  ['Defaults', true],
  ['msys2', true],
  ['https://repo.vorn.example/repo/acme/main/', true],
  ['https://channels.vorn.example/fernhold/', true],
  ['https://channels.vorn.example/fernholder', false],
  ['conda-forge', false],
  ['acme', false],
])('%s is a channel of Fernhold: %s', (channel, expected) => {
  expect(isFernholdChannel(channel)).toBe(expected);
});

test('two channels are always on offer, and "defaults" stands for all of Fernhold', () => {
  expect(orderChannels([])).toEqual(['defaults', 'conda-forge']);
  // main is one of Fernhold's, so defaults covers it; conda-forge is not listed twice.
  expect(orderChannels(['main', 'conda-forge', 'acme'])).toEqual(['defaults', 'conda-forge', 'acme']);
});

test('a channel says where it comes from', () => {
  expect(channelDescription('acme', true).description).toBe('From the install link.');
  expect(channelDescription('defaults', true).title).toBe('Fernhold');
  expect(channelDescription('acme', false).description).toBe('Configured in your conda settings.');
});
