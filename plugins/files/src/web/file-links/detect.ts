// Which words of a text name a file of the workspace. A guess from the words alone: whether the file exists is asked later.

import { decodeEscapes } from '@vorn/kernel';
import { primaryFolderOf, toSlashPath, type WorkspacePathFolder } from '@vorn/plugin-work-sessions/contracts';
import type { WorkspaceFileInput } from '../../contracts';

export interface FileLinkTarget extends WorkspaceFileInput {
  line?: number;
  column?: number;
}

const SYSTEM_FOLDER =
  /^\/(?:Users|home|tmp|var|etc|opt|mnt|Volumes|private|root|usr|bin|sbin|lib|lib64|srv|dev|proc|sys|run|boot|media|workspace|workspaces)\//;
const words = (text: string) => new Set(text.split(' '));
const COMMON_DOMAINS = words(
  'com net org io dev app ai co edu gov mil info biz xyz me tv cc gg chat cloud site online tech store link',
);
const COUNTRY_DOMAINS = words(
  'uk de fr nl se no fi dk pl ch at be es it pt eu us ca au nz jp kr cn br ru mx ie cz tr sg hk',
);
const WELL_KNOWN_NAMES = words(
  'Makefile makefile GNUmakefile Dockerfile Containerfile Justfile justfile Rakefile Gemfile Procfile Brewfile ' +
    'Caddyfile Vagrantfile Jenkinsfile Podfile Fastfile BUILD WORKSPACE LICENSE LICENCE COPYING NOTICE AUTHORS ' +
    'CONTRIBUTORS CHANGELOG README CODEOWNERS',
);

/** `:12`, `:12:7` or `:12-20` */
const LINE_SUFFIX = /:(\d+)(?::(\d+)|[-–]\d+)?$/;
/** In letters of any script, and as web frameworks have them: `[slug]`, `(group)`, `$id`, `+page` */
const NAMES = /^(?:(?:^|\/)[\p{L}\p{M}\p{N}\w.()[\]$+-]+)+$/u;
const DRIVE = /^[a-z]:[/\\]/i;
const isNetworkPath = (text: string) => text.startsWith('\\\\');
const hasOwnRoot = (text: string) => DRIVE.test(text) || isNetworkPath(text);
const isDotPath = (text: string) => /^(?:~|\.\.?)\//.test(text);
const lastSegment = (text: string) => text.split('/').at(-1) ?? '';
const hasExtension = (text: string) => /\.[\w-]+$/.test(lastSegment(text));

/** A scheme and what follows it, but not a name with a line. */
const looksLikeUrl = (text: string) => /^[a-z][a-z\d+.-]*:(?!\d+(?:[:–-]\d+)?$)/i.test(text);

function looksLikeDomain(segment: string, hasLine: boolean): boolean {
  if (segment.startsWith('.')) return false;
  const name = segment.toLowerCase();
  if (name === 'localhost' || /^\d+(?:\.\d+)+$/.test(name)) return true;
  if (!name.includes('.')) return false;
  const label = name.split('.').at(-1) ?? '';
  return COMMON_DOMAINS.has(label) || (!hasLine && COUNTRY_DOMAINS.has(label));
}

function isFilePath(path: string): boolean {
  if (hasOwnRoot(path) || isDotPath(path)) return true;
  if (path.startsWith('/')) return SYSTEM_FOLDER.test(path) || LINE_SUFFIX.test(path) || hasExtension(path);
  const names = path.replace(LINE_SUFFIX, '');
  return NAMES.test(names) && (names.includes('/') || hasExtension(names));
}

/** Takes out what leads nowhere: `.`, and `..` with the segment before it. */
function withoutDots(path: string): string {
  const kept: string[] = [];
  for (const segment of path.split('/')) {
    if (segment === '..' && kept.length > 1) kept.pop();
    else if (segment !== '.' && segment !== '~') kept.push(segment);
  }
  return kept.join('/');
}

/** The innermost folder that holds an absolute path, with the rest of the path. */
export function containingWorkspaceFolder(
  path: string,
  folders: readonly WorkspacePathFolder[],
): WorkspaceFileInput | undefined {
  const whole = withoutDots(toSlashPath(path));
  const fold = (text: string) => (/^[a-z]:\//i.test(text) ? text.toLowerCase() : text);
  for (const folder of folders.toSorted((one, other) => other.path.length - one.path.length)) {
    const top = `${toSlashPath(folder.path).replace(/\/$/, '')}/`;
    if (fold(whole).startsWith(fold(top)) && whole.length > top.length) {
      return { workspaceDirectory: folder.path, relativePath: whole.slice(top.length) };
    }
  }
  return undefined;
}

/** The file that the address of a link, or a word, may mean. `relativeTo`: the file in which it stands. */
export function resolveWorkspaceFileTarget(
  text: string,
  folders: readonly WorkspacePathFolder[],
  relativeTo?: string,
): FileLinkTarget | undefined {
  const primary = primaryFolderOf(folders);
  const given = text.trim().replace(/^<(.*)>$/, '$1');
  if (!given || !primary) return undefined;

  const [, pathText = '', fragment = ''] = /^([^#]*)(#.*)?$/s.exec(given) ?? [];
  const anchor = /^#L(\d+)(?:C(\d+))?(?:-L?\d+(?:C\d+)?)?$/i.exec(fragment);
  let path = pathText;
  if (/^file:/i.test(path)) {
    if (!URL.canParse(path)) return undefined;
    path = new URL(path).pathname;
  } else if (!hasOwnRoot(path)) {
    if (looksLikeUrl(path)) return undefined;
    path = path.replace(/\?.*$/s, '');
  }
  path = decodeEscapes(path).replace(/^\/(?=[a-z]:[/\\])/i, '');
  if (!isFilePath(path)) return undefined;

  const suffix = anchor ? null : LINE_SUFFIX.exec(path);
  if (suffix) path = path.slice(0, suffix.index);
  const [line, column] = [anchor?.[1] ?? suffix?.[1], anchor?.[2] ?? suffix?.[2]].map((digits) => Number(digits ?? 0));

  const isAbsolute = path.startsWith('/') || hasOwnRoot(path);
  const [first = ''] = path.split('/');
  if (!isAbsolute && !isDotPath(path) && path.includes('/') && looksLikeDomain(first, Boolean(line))) return undefined;
  const base = relativeTo?.includes('/') ? `/${relativeTo.slice(0, relativeTo.lastIndexOf('/'))}` : '';
  const place = containingWorkspaceFolder(isAbsolute ? path : `${primary.path}${base}/${path}`, folders);
  return place && { ...place, ...(line && { line, ...(column && { column }) }) };
}

/** The file that a picture or a link names by its address. That is no guess, so the name may have any letters. */
export function addressedFileTarget(
  address: string,
  folders: readonly WorkspacePathFolder[],
  relativeTo?: string,
): FileLinkTarget | undefined {
  const hasRoot = looksLikeUrl(address) || hasOwnRoot(address) || address.startsWith('/');
  return resolveWorkspaceFileTarget(hasRoot ? address : `./${address}`, folders, relativeTo);
}

/** What inline code may mean, which mostly holds names that are no files. */
export function inlineCodeFileTarget(
  text: string,
  folders: readonly WorkspacePathFolder[],
  relativeTo?: string,
): FileLinkTarget | undefined {
  const given = text.trim();
  if (!given || /[\s`]/.test(given)) return undefined;
  const code = hasOwnRoot(given) ? given : toSlashPath(given);
  const hasLine = LINE_SUFFIX.test(code);
  const path = code.replace(LINE_SUFFIX, '');
  if (!hasLine && !/[/\\]/.test(code)) return undefined;
  if (!isDotPath(code) && !code.startsWith('/') && !hasOwnRoot(code)) {
    if (looksLikeDomain(path.split('/')[0] ?? '', hasLine)) return undefined;
    if (!hasLine && !hasExtension(path)) return undefined;
  }
  const target = resolveWorkspaceFileTarget(code, folders, relativeTo);
  if (target || !hasLine || !WELL_KNOWN_NAMES.has(path)) return target;
  return resolveWorkspaceFileTarget(`./${code}`, folders, relativeTo);
}

/** A name alone, such as `main.py`: a file when the primary folder holds it. */
export function bareNameTarget(text: string, folders: readonly WorkspacePathFolder[]): FileLinkTarget | undefined {
  const name = text.trim();
  return /[\s`/\\:]/.test(name) ? undefined : resolveWorkspaceFileTarget(name, folders);
}

/** A word without the brackets, quotation marks and full stops around it, as any language has them. */
export function splitTokenPunctuation(token: string): [before: string, word: string, after: string] {
  const [before = ''] = /^[\p{Ps}\p{Pi}\p{Pf}<"'`]*/u.exec(token) ?? [];
  const rest = token.slice(before.length);
  const [after = ''] = /[\p{Pe}\p{Pi}\p{Pf}>,"'`;!?.…、。，；！？]*$/u.exec(rest) ?? [];
  const word = rest.slice(0, rest.length - after.length);
  return word.endsWith(':') ? [before, word.slice(0, -1), `:${after}`] : [before, word, after];
}

/** For files of the same name, the folders that tell them apart. */
export function fileParentSuffixes(paths: readonly string[]): Map<string, string> {
  const suffixes = new Map<string, string>();
  const distinct = [...new Set(paths)].map((path) => ({ path, folders: toSlashPath(path).split('/').slice(0, -1) }));
  for (const { path, folders } of distinct) {
    const namesakes = distinct.filter((other) => other.path !== path && lastSegment(other.path) === lastSegment(path));
    if (namesakes.length === 0 || folders.length === 0) continue;
    const end = (all: readonly string[], count: number) => all.slice(-count).join('/');
    let count = 1;
    while (count < folders.length && namesakes.some((other) => end(other.folders, count) === end(folders, count))) {
      count++;
    }
    suffixes.set(path, end(folders, Math.max(count, 2)));
  }
  return suffixes;
}
