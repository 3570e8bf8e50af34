/*
 * Builds the text that tells why a view looks as it does. explain() adds the list of drawn items
 * to the facts, then hands the same facts and one Report to each section in turn. Sections return
 * nothing: they say lines or add warnings, and what they leave in the report is joined at the end.
 */
import type { DrawItem, FrameRecord } from '../../core/frame/FrameRecord';
import type { View } from '../../view/View';
import type { LabelCounts } from '../labels/LabelLayer';
import { explainDebug, explainEffects, explainRefinement, explainRenderTextures } from './explainEffects';
import { explainGlass, explainLights, explainMaterials, explainShadows } from './explainLight';
import { explainBounds, explainCamera, explainEmptiness, explainScene, explainView } from './explainScene';
import { explainAccess, explainLabels, explainPointer } from './explainUse';
import { Report } from './Report';

export interface ViewFacts {
  view: View;
  /** What was just drawn. */
  frame: FrameRecord;
  items: readonly DrawItem[];
  labels: LabelCounts | null;
  /** Handlers that the view itself has, not a node. */
  handlers: { hover: number; click: number; tooltip: boolean };
  hasKeyboard: boolean;
}

/**
 * The order here is the order of lines in the report, and of warnings too, except those put in
 * front with warnFirst.
 */
const SECTIONS = [
  explainView,
  explainCamera,
  explainScene,
  explainBounds,
  explainLights,
  explainShadows,
  explainMaterials,
  explainLabels,
  explainPointer,
  explainAccess,
  explainEmptiness,
  explainRenderTextures,
  explainEffects,
  explainRefinement,
  explainGlass,
  explainDebug,
];

/** Why a view looks as it does, for whoever builds its scene. */
export function explain(facts: Omit<ViewFacts, 'items'>): string {
  const report = new Report();
  const items = [...facts.frame.opaque, ...facts.frame.transparent];
  for (const section of SECTIONS) section({ ...facts, items }, report);
  return report.toString();
}
