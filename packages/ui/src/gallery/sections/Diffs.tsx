/*
 * Computes a small diff once, when the module loads, and shows it in the color theme of the
 * current mode.
 */
import { parseDiffFromFile } from '@pierre/diffs';
import { DiffView } from '../../diffs/DiffView';
import { Section } from '../Sheet';

const before = `import { compileSettings } from '../settings';

export function checkSettings(value: unknown) {
  const validate = compileSettings();
  return validate(value);
}
`;
/**
 * Each call replaces only the first match, so exactly two lines differ: the import and the call.
 */
const after = before
  .replace('compileSettings }', 'settingsValidator }')
  .replace('compileSettings()', 'settingsValidator()');
const diff = {
  ...parseDiffFromFile({ name: 'doctor.ts', contents: before }, { name: 'doctor.ts', contents: after }),
  cacheKey: 'gallery',
};

export const Diffs = ({ mode }: { mode: 'light' | 'dark' }) => (
  <Section title="Changed lines">
    <DiffView diffs={[diff]} label="Changes in doctor.ts" mode={mode} codeTheme={`pierre-${mode}`} />
  </Section>
);
