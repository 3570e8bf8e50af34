import type { FrameRecord } from '../core/frame/FrameRecord';
import { DirectionalLight, HemisphereLight } from '../core/scene';

/** Light for a scene that has none of its own: from above, and a little from all around. */
export class AutoLights {
  #lights: readonly [HemisphereLight, DirectionalLight] | null = null;

  light(frame: FrameRecord): void {
    this.#lights ??= createLights();
    frame.lights.push(...this.#lights.map((light) => light.toFrameLight()));
  }
}

function createLights() {
  console.info('tovrel2: the scene has no lights, so the View is lighting it (autoLight: false turns this off)');
  return [
    new HemisphereLight({ sky: '#ffffff', ground: '#444444', intensity: 0.5 }),
    new DirectionalLight({ direction: [-0.5, -1, -0.6], intensity: 1.5 }),
  ] as const;
}
