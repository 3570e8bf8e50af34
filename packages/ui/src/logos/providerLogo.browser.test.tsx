/*
 * Checks in a real browser that the addresses in `providerIcons` load as images, and that
 * ProviderLogo picks the right logo or initials for names written in different ways. The cases go
 * through the rendered component, so they also cover the aliases and the splitting of names in
 * `providerNames`.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ProviderLogo } from '@vorn/ui';
import { providerIcons } from './providerIcons';
import '@vorn/ui/styles.css';

test('every logo can be drawn', async () => {
  // An entry with a coloured form gives two addresses, one without it gives one.
  const addresses = Object.values(providerIcons).flatMap(({ mono, color }) => (color ? [mono, color] : [mono]));
  // Without a lower bound, an empty map would pass, as there would be nothing to decode.
  expect(addresses.length).toBeGreaterThan(90);
  await Promise.all(
    addresses.map((address) => {
      const image = new Image();
      image.src = address;
      // The promise is rejected when the file cannot be loaded or decoded, so one broken address
      // fails the test.
      return image.decode();
    }),
  );
});

/**
 * Renders one provider and reads back what tells the cases apart: the initials, the id that was
 * settled on, and whether the logo is a mask. The title is needed because the logo has the role
 * `img` only with one. `color` is asked for so that a mask shows a logo without a coloured form.
 */
const drawnAs = async (provider: string) => {
  const { container, unmount } = await render(<ProviderLogo provider={provider} variant="color" title="Logo" />);
  const logo = page.getByRole('img', { name: 'Logo' }).element() as HTMLElement;
  const result = { words: logo.textContent, id: logo.dataset['provider'], isMask: logo.style.mask !== '' };
  expect(container.querySelector('[data-slot=provider-logo]')).toBe(logo);
  // Taken off the page only after the values have been read into `result`.
  await unmount();
  return result;
};

// The cases cover an alias behind spaces and capitals, an icon with one colour only, a drawing,
// two words, a suffix in brackets, a name that objects inherit, characters made of several code
// units, and a blank name.
test.each([
  { provider: ' AMAZON-BEDROCK ', id: 'bedrock', isMask: false, words: '' },
  { provider: 'groq', id: 'groq', isMask: true, words: '' },
  { provider: 'vorn-desktop-model-server', id: 'local', isMask: false, words: '' },
  { provider: 'Big Data Works', id: 'big data works', isMask: false, words: 'BD' },
  { provider: 'Works (works-2)', id: 'works (works-2)', isMask: false, words: 'WO' },
  { provider: 'constructor', id: 'constructor', isMask: false, words: 'CO' },
  { provider: '👩‍💻 𝒜cme', id: '👩‍💻 𝒜cme', isMask: false, words: '👩‍💻𝒜' },
  { provider: ' ', id: '', isMask: false, words: '?' },
])('the provider "$provider" has its logo, or initials', async ({ provider, ...expected }) => {
  expect(await drawnAs(provider)).toEqual(expected);
});

// Two wide emoji may not fit the box, and a line could break between them. The range yields a
// rectangle for each line of text, so a single one shows that nothing wrapped.
test('initials stay on one line, also where letters are wide', async () => {
  await render(<ProviderLogo provider="👩‍💻 🧑‍🚀" title="Logo" />);
  const initials = document.createRange();
  initials.selectNodeContents(page.getByRole('img', { name: 'Logo' }).element());
  expect(initials.getClientRects()).toHaveLength(1);
});
