import { toast } from '@vorn/ui';

const cut = (text: string) => (text.length > 160 ? `${text.slice(0, 159)}…` : text);

/** Asks before a link of a page leads out of the program. A second question with the same id replaces the first. */
export function confirmOpenLink(url: string, id: string, open: (url: string) => void): void {
  toast(`Open ${new URL(url).host} in your browser?`, {
    id,
    description: cut(url),
    action: { label: 'Open', onClick: () => open(url) },
  });
}
