/*
 * Flattens the lights of a frame into uniform arrays, and into defines that say how many lights
 * each group has. The arrays are sized from those counts first. Then each light is written at its
 * place within its group, by the packer for its kind. Lights without a group have no place of
 * their own: their colours add up in the single ambient and hemisphere entries.
 */
import type { FrameRecord } from '../frame/FrameRecord';
import type { FrameLight, LightGroup } from '../scene';

/** The lights of a frame as all lit programs read them. */
export interface PackedLights {
  uniforms: Record<string, Float32Array | number>;
  defines: string[];
}

const GROUPS: readonly LightGroup[] = ['directional', 'punctual', 'rect'];

/** What each light of a group has in the uniforms: how many floats, and what stands there when a light says nothing. */
const LIGHT_UNIFORMS: Readonly<Record<LightGroup, readonly (readonly [name: string, floats: number, fill: number])[]>> =
  {
    directional: [
      ['uDirectionalDirection', 3, 0],
      ['uDirectionalColor', 3, 0],
    ],
    punctual: [
      ['uPunctualPosition', 3, 0],
      ['uPunctualColor', 3, 0],
      ['uPunctualRange', 1, 0],
      ['uPunctualDirection', 3, 0],
      ['uPunctualCone', 2, 0],
      ['uPunctualShadow', 1, -1],
    ],
    rect: [
      ['uRectPosition', 3, 0],
      ['uRectColor', 3, 0],
      ['uRectHalfWidth', 3, 0],
      ['uRectHalfHeight', 3, 0],
      ['uRectShadow', 1, -1],
    ],
  };

/** Nothing lies outside the cone of a point light. */
const WHOLE_CONE = [-2, -1];

export function packLights(frame: FrameRecord, withRects: boolean): PackedLights {
  // Without rects their count below becomes 0, so the define and the empty arrays still agree.
  const lights = frame.lights.filter(({ group }) => withRects || group !== 'rect');
  let pointShadowIndex = -1;
  const uniforms: Record<string, Float32Array> = {
    uAmbient: new Float32Array(3),
    uHemisphereSky: new Float32Array(3),
    uHemisphereGround: new Float32Array(3),
  };
  const defines = GROUPS.map((group) => {
    const count = lights.filter((light) => light.group === group).length;
    for (const [name, floats, fill] of LIGHT_UNIFORMS[group]) {
      // The fill matters for point lights: they never write uPunctualShadow, so their -1, no
      // shadow tile, comes from here.
      uniforms[name] = new Float32Array(count * floats).fill(fill);
    }
    return `NUM_${group.toUpperCase()} ${count}`;
  });

  const next: Record<LightGroup, number> = { directional: 0, punctual: 0, rect: 0 };
  for (const light of lights) {
    // Point and spot lights count together: a point, a spot and another point get 0, 1 and 2 in
    // the punctual arrays.
    const index = light.group ? next[light.group]++ : 0;
    // Compared by identity, and stays -1 when the frame has no point shadow.
    if (light === frame.pointShadow?.light) pointShadowIndex = index;
    // The offset comes from the length of the values, so that has to match the floats in
    // LIGHT_UNIFORMS: the cone of light 1 starts at 2 because a cone has two numbers.
    const put = (name: string, values: ArrayLike<number>) => uniforms[name]!.set(values, index * values.length);
    const addColor = (name: string, color: ArrayLike<number>, scale = light.intensity) => {
      for (let i = 0; i < 3; i++) uniforms[name]![index * 3 + i]! += color[i]! * scale;
    };
    packers[light.kind](light, put, addColor);
  }
  return { uniforms: { ...uniforms, uPointShadowIndex: pointShadowIndex }, defines };
}

type Put = (name: string, values: ArrayLike<number>) => void;
type AddColor = (name: string, color: ArrayLike<number>, scale?: number) => void;

/**
 * Also the first half of a spot light, which then replaces the cone.
 */
function packPoint(light: FrameLight, put: Put, addColor: AddColor): void {
  put('uPunctualPosition', light.position!);
  addColor('uPunctualColor', light.color);
  put('uPunctualRange', [light.range ?? 0]);
  // A cone is the cosine of its outer edge, then of its inner one. No cosine is below -1, so every
  // direction is within the inner edge.
  put('uPunctualCone', WHOLE_CONE);
}

const packers: Readonly<Record<FrameLight['kind'], (light: FrameLight, put: Put, addColor: AddColor) => void>> = {
  ambient: (light, _, addColor) => addColor('uAmbient', light.color),
  hemisphere: (light, _, addColor) => {
    addColor('uHemisphereSky', light.color);
    addColor('uHemisphereGround', light.ground!);
  },
  directional: (light, put, addColor) => {
    // Turned around here, while the direction of a spot goes in as it is.
    put(
      'uDirectionalDirection',
      Array.from(light.direction!, (part) => -part),
    );
    addColor('uDirectionalColor', light.color);
  },
  point: packPoint,
  spot: (light, put, addColor) => {
    packPoint(light, put, addColor);
    const { angle = Math.PI / 4, penumbra = 0 } = light;
    put('uPunctualDirection', light.direction!);
    put('uPunctualShadow', [light.shadowTile ?? -1]);
    // Without a penumbra both edges are the same, about 0.707 for the default angle. A penumbra of
    // 0.5 moves the inner edge to half the angle, about 0.924.
    put('uPunctualCone', [Math.cos(angle), Math.cos(angle * (1 - penumbra))]);
  },
  rect: (light, put, addColor) => {
    const lengthOf = (edge: ArrayLike<number>) => Math.hypot(edge[0]!, edge[1]!, edge[2]!);
    // Half edges of length 1 and 0.5 make a panel of 2 by 1, so the area is 2 and the colour is
    // scaled by intensity times π / 2. A panel without area is kept from dividing by zero below.
    const area = 4 * lengthOf(light.halfWidth!) * lengthOf(light.halfHeight!);
    put('uRectPosition', light.position!);
    put('uRectHalfWidth', light.halfWidth!);
    put('uRectHalfHeight', light.halfHeight!);
    put('uRectShadow', [light.shadowTile ?? -1]);
    // The same light from a larger panel is weaker at each of its points.
    addColor('uRectColor', light.color, (light.intensity * Math.PI) / Math.max(area, 1e-6));
  },
};
