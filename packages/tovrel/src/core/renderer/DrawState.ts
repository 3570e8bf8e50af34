import type { Program } from '../gpu/ProgramCache';
import type { EnvironmentMaps, LtcModule, OcclusionResult, ShadowBinding } from '../gpu/passModules';
import type { PackedLights } from './packLights';

/** The program of a draw, and what it was given up for it to be possible. */
export interface ProgramEntry {
  asked: readonly string[];
  /** Fewer than were asked for when features were left out. */
  defines: readonly string[];
  program: Program;
  /** Where to go on leaving out. */
  shed: number;
}

/** What all draws of one pass share. */
export interface DrawState {
  /** Wait for programs that are still compiled; else their draws are skipped. */
  wait: boolean;
  /** Colours are written as linear light. */
  linear: boolean;
  width: number;
  height: number;
  lights: PackedLights;
  /** The scene has the built-in surroundings, or those of a picture. */
  studio: boolean;
  environment: EnvironmentMaps | null;
  /** What lit surfaces read of shadows and of light behind glass. */
  shadows: readonly ShadowBinding[];
  occlusion: OcclusionResult | null;
  /** Tables for panels of light, when there are any. */
  ltc: LtcModule | null;
  /** While glass is drawn: what is behind it, and how near its own front is. */
  behind: WebGLTexture | null;
  glassSelf: WebGLTexture | null;
  /** The light that is shown as the colour of the fog. */
  fogLight: number[] | null;
  /** By the key of the features, then by the draw's own signature. */
  programs: Map<string, Map<number, ProgramEntry>>;
  /** No other pass has this number. */
  serial: number;
  stamp: number;
}
