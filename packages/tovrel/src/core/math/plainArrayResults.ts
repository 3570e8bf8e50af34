/** Makes slices, parts and mapped copies of a fixed-size list of floats plain lists, not half-built vectors or colours. */
export function plainArrayResults(type: new (...values: never[]) => Float32Array): void {
  Object.defineProperty(type, Symbol.species, { value: Float32Array });
}
