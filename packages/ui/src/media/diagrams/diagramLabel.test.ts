/*
 * Checks the labels of sources, including front matter and comments before the keyword, a wrong
 * case, an inherited property name and empty text.
 */
import { expect, test } from 'vitest';
import { diagramLabel } from './diagramLabel';

test.each([
  ['graph TD\n A-->B', 'Flowchart'],
  ['---\ntitle: x\n---\nsequenceDiagram', 'Sequence diagram'],
  ['%% note\n\npie title Pets', 'Pie chart'],
  ['C4Context\n', 'C4 diagram'],
  ['Flowchart LR', 'Diagram'],
  ['constructor', 'Diagram'],
  ['', 'Diagram'],
])('%j is a %s', (code, label) => {
  expect(diagramLabel(code)).toBe(label);
});
