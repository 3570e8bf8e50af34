/**
 * Turns theme variables into finished values by letting the browser compute each on a probe
 * element, for a document that can't look them up itself.
 */
const VARIABLES = [
  '--foreground',
  '--text-muted',
  '--border-subtle',
  '--link',
  '--app-scrollbar-thumb',
  '--text-xs',
] as const;

/** The colours for the output document, which sees none of the page's styles. */
export function outputLook(): { mode: string; variables: Record<string, string> } {
  const { style, dataset } = document.documentElement;
  // The probe must be attached while it is read: for a detached element the browser computes empty
  // strings.
  const probe = document.createElement('span');
  document.body.append(probe);
  const variables = Object.fromEntries(
    VARIABLES.map((name) => {
      const isSize = name === '--text-xs';
      probe.style.setProperty(isSize ? 'font-size' : 'color', `var(${name})`);
      const computed = getComputedStyle(probe);
      return [name, isSize ? computed.fontSize : computed.color];
    }),
  );
  probe.remove();
  return { mode: dataset['theme'] ?? (style.colorScheme || 'light'), variables };
}
