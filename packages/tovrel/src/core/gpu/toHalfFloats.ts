const LARGEST_HALF = 65504;

/** For pictures that are kept in half floats: a sun that is brighter than they go would become infinite, and show black. */
export function toHalfFloats(data: Float32Array): Float32Array {
  return data.some((value) => value > LARGEST_HALF) ? data.map((value) => Math.min(value, LARGEST_HALF)) : data;
}
