/** One place for each vertex attribute in all programs and vertex arrays. Kinds that never meet share places. */
export const ATTRIBUTE_LOCATIONS = {
  position: 0,
  normal: 1,
  uv: 2,
  color: 3,
  /** Four columns: 4 to 7. */
  instanceMatrix: 4,
  instanceColor: 8,
  tangent: 9,
  uv2: 10,
  joints: 11,
  weights: 12,
  pointSize: 11,
  pointOpacity: 12,
  pointAngle: 13,
  pointIndex: 14,
  corner: 4,
} as const;

/** The declaration of an attribute in a vertex shader. */
export function attribute(type: string, name: keyof typeof ATTRIBUTE_LOCATIONS): string {
  return `layout(location = ${ATTRIBUTE_LOCATIONS[name]}) in ${type} ${name};`;
}
