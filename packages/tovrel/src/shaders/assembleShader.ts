import { LINES_FRAGMENT, LINES_VERTEX } from './lines';
import { MESH_FRAGMENT } from './meshFragment';
import { MESH_VERTEX } from './meshVertex';
import { POINTS_FRAGMENT, POINTS_VERTEX } from './points';
import { substituteParts } from './shaderParts';

export type DrawKind = 'mesh' | 'points' | 'lines';
export type ShaderSources = readonly [vertex: string, fragment: string];

export const shaderSets: Readonly<Record<DrawKind, ShaderSources>> = {
  mesh: [MESH_VERTEX, MESH_FRAGMENT],
  points: [POINTS_VERTEX, POINTS_FRAGMENT],
  lines: [LINES_VERTEX, LINES_FRAGMENT],
};

/** A material's own lines, and what they may use. */
export interface HookSource {
  uniforms: string;
  helpers: string;
  vertex: string;
  fragment: string;
  lit: string;
}

/** Errors in a hook name one of these as their source, and the line within the hook. */
export const HOOK_SOURCE_NUMBERS = { vertex: 101, fragment: 102, lit: 103 } as const;

const HOOK_LINE = /^\s*\/\/@hook (\w+)$/;

/** Whether a source has the line where a hook goes in. */
export function hasHookMarker(source: string, hook: string): boolean {
  return source.split('\n').some((line) => HOOK_LINE.exec(line)?.[1] === hook);
}

/** `offset` is the number of lines that stand before the source, and one more. */
function spliceHooks(source: string, hook: HookSource, offset: number): string {
  const lines = source.split('\n').map((line, i) => {
    const name = HOOK_LINE.exec(line)?.[1];
    const resume = `#line ${offset + i + 1} 0`;
    if (name === 'uniforms') return `${hook.uniforms}\n${hook.helpers}\n${resume}`;
    if (name !== 'vertex' && name !== 'fragment' && name !== 'lit') return line;
    return `#line 1 ${HOOK_SOURCE_NUMBERS[name]}\n${hook[name]}\n${resume}`;
  });
  return lines.join('\n');
}

/** The texts of a program: a version, the defines, then the sources with their parts and hooks. */
export function assembleShader(
  sources: ShaderSources,
  defines: readonly string[],
  hook?: HookSource | null,
): ShaderSources {
  const header = `#version 300 es\n${defines.map((define) => `#define ${define}\n`).join('')}`;
  const [vertex, fragment] = sources.map((source) => {
    const whole = substituteParts(source, defines);
    return header + (hook ? spliceHooks(whole, hook, 2 + defines.length) : whole);
  }) as [string, string];
  return [vertex, fragment];
}
