/*
 * Finds the uniform names in the library's shader sources with a regular expression, on the first
 * call, and keeps the set for later ones.
 */
import { assembleShader, shaderSets } from '../../shaders/assembleShader';
import { DEPTH_FRAGMENT } from '../../shaders/depthFragment';
import { MASK_FRAGMENT } from '../../shaders/maskFragment';
import { PICK_FRAGMENT } from '../../shaders/pickFragment';

let names: ReadonlySet<string> | null = null;

/** Every uniform of the library's own shaders: a hook's must be called otherwise. */
export function libraryUniformNames(): ReadonlySet<string> {
  // Matches declarations that start a line: "uniform mediump vec3 uSky;" gives uSky.
  names ??= new Set(
    [
      ...Object.values(shaderSets).flatMap((sources) => assembleShader(sources, [])),
      DEPTH_FRAGMENT,
      MASK_FRAGMENT,
      PICK_FRAGMENT,
    ].flatMap((source) =>
      [...source.matchAll(/^\s*uniform\s+(?:(?:highp|mediump|lowp)\s+)?\w+\s+(\w+)/gm)].map(([, name]) => name!),
    ),
  );
  return names;
}
