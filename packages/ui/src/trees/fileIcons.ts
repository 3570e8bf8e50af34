/*
 * Settles which symbol and which colour a file gets, for the trees and for icons drawn outside of
 * them. One icon set feeds both the tree and the resolver here, so a path gets the same icon in
 * either place. The colours are laid out at load in a map from kind to a `light-dark()` pair. What
 * the resolver names can be drawn in the page only after `addIconSymbols` has run there.
 */
import { createFileTreeIconResolver, type FileTreeIconConfig, getBuiltInSpriteSheet } from '@pierre/trees';

const NOTEBOOK = 'file-tree-icon-notebook';
const TABLE = 'file-tree-builtin-table';

/** The icons that the tree does not colour by itself. */
export const ADDED_ICONS = [NOTEBOOK, TABLE];

/** The symbols that the tree's own set lacks. */
const ADDED_SYMBOLS = `<svg width="0" height="0" aria-hidden="true" style="position:absolute"><symbol id="${NOTEBOOK}" viewBox="0 0 16 16">
<path fill="none" stroke="currentColor" d="M5.5 1.5h6a2 2 0 0 1 2 2v9a2 2 0 0 1-2 2h-6a2 2 0 0 1-2-2v-9a2 2 0 0 1 2-2z"/>
<path fill="currentColor" d="M1.5 3.5h4v1h-4zm0 4h4v1h-4zm0 4h4v1h-4z"/></symbol></svg>`;

/** The icons of files, in trees and beside names. */
export const fileIconSet: FileTreeIconConfig = {
  set: 'complete',
  colored: true,
  spriteSheet: ADDED_SYMBOLS,
  byFileExtension: { ipynb: { name: NOTEBOOK, viewBox: '0 0 16 16' }, parquet: TABLE },
};

/** For light and for dark pages, as the tree paints them. */
const PALETTE = {
  purple: ['#a631be', '#d568ea'],
  yellow: ['#d5a910', '#ffd452'],
  green: ['#199f43', '#5ecc71'],
  blue: ['#1a85d4', '#69b1ff'],
  indigo: ['#693acf', '#9d6afb'],
  mauve: ['#594c5b', '#79697b'],
  orange: ['#d47628', '#ffa359'],
  gray: ['#84848a', '#adadb1'],
  vermilion: ['#ff8c5b', '#d5512f'],
  cyan: ['#1ca1c7', '#68cdf2'],
  pink: ['#d32a61', '#ff678d'],
  teal: ['#17a5af', '#64d1db'],
  red: ['#d52c36', '#ff6762'],
} as const;

/**
 * Split at single spaces, so two in a row would add an empty kind. A kind under two colours would
 * take the later one. The added icons stand here by symbol name, since the lookup falls back to
 * the name where there is no token.
 */
const KINDS: Record<keyof typeof PALETTE, string> = {
  purple: 'astro database vite',
  yellow: 'babel browserslist javascript',
  green: 'bash markdown svgo vue',
  blue: 'biome c cpp docker python typescript vscode webpack',
  indigo: 'bootstrap css eslint terraform wasm',
  mauve: 'bun',
  orange: `claude html json rust svg swift zig zip ${NOTEBOOK}`,
  gray: 'default font text nextjs stylelint',
  vermilion: 'git',
  cyan: 'go oxc react tailwind',
  pink: 'graphql image sass',
  teal: `mcp prettier table ${TABLE}`,
  red: 'npm postcss ruby svelte yml',
};

const colorNames = Object.keys(PALETTE) as (keyof typeof PALETTE)[];
export const fileIconColors = new Map(
  colorNames.flatMap((color) => {
    const [light, dark] = PALETTE[color];
    // For example, `bun` becomes `light-dark(#594c5b, #79697b)`.
    return KINDS[color].split(' ').map((kind) => [kind, `light-dark(${light}, ${dark})`] as const);
  }),
);

const { resolveIcon } = createFileTreeIconResolver(fileIconSet);

export function resolveFileIcon(path: string) {
  const { name, token, viewBox = '0 0 16 16' } = resolveIcon('file-tree-icon-file', path);
  // A kind without a colour of its own takes the gray of `default`.
  return { name, viewBox, color: fileIconColors.get(token ?? name) ?? fileIconColors.get('default') };
}

let hasSymbols = false;

/** The symbols stand in the page once, for every icon to refer to. */
export function addIconSymbols(): void {
  // The flag lives as long as the module and does not look at the page: if the holder were
  // removed, nothing would add it again.
  if (hasSymbols) return;
  hasSymbols = true;
  const holder = document.createElement('div');
  // Takes up no room, and `<use>` can still draw the symbols inside.
  holder.hidden = true;
  holder.innerHTML = getBuiltInSpriteSheet('complete') + ADDED_SYMBOLS;
  document.body.append(holder);
}
