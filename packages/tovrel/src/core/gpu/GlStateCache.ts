/*
 * Remembers the last value sent for each switch and setting, and drops calls that would send the
 * same again. Capabilities sit in a map by number, the other settings in a record by name. After
 * anything else has changed the context, reset() must come before the next setting, or a needed
 * call may be dropped. Programs go through BoundState, which reset() leaves alone.
 */
import { BoundState } from './BoundState';

/** Lets only changes through to the context while many things are drawn in a row. */
export class GlStateCache {
  readonly #bound: BoundState;
  readonly #capabilities = new Map<number, boolean>();
  #last: Record<string, string | number | boolean> = {};

  constructor(readonly gl: WebGL2RenderingContext) {
    this.#bound = BoundState.of(gl);
  }

  /** Others have drawn meanwhile. */
  reset(): void {
    this.#capabilities.clear();
    this.#last = {};
  }

  useProgram(program: WebGLProgram): void {
    this.#bound.useProgram(program);
  }

  #changed(name: string, value: number | boolean): boolean {
    if (this.#last[name] === value) return false;
    this.#last[name] = value;
    return true;
  }

  set(capability: number, on: boolean): void {
    if (this.#capabilities.get(capability) === on) return;
    this.#capabilities.set(capability, on);
    if (on) this.gl.enable(capability);
    else this.gl.disable(capability);
  }
  depthMask(on: boolean): void {
    if (this.#changed('depthMask', on)) this.gl.depthMask(on);
  }
  cullFace(face: number): void {
    if (this.#changed('cullFace', face)) this.gl.cullFace(face);
  }
  frontFace(winding: number): void {
    if (this.#changed('frontFace', winding)) this.gl.frontFace(winding);
  }
  blendFunc(source: number, destination: number): void {
    // Both values must be noted on every call, so this one is compared before the || below. If a
    // changed source skipped noting the destination, a later return to the old destination would
    // look unchanged and not be sent.
    const sourceChanged = this.#changed('blendSource', source);
    if (this.#changed('blendDestination', destination) || sourceChanged) this.gl.blendFunc(source, destination);
  }
  polygonOffset(factor: number, units: number): void {
    const factorChanged = this.#changed('offsetFactor', factor);
    if (this.#changed('offsetUnits', units) || factorChanged) this.gl.polygonOffset(factor, units);
  }
}
