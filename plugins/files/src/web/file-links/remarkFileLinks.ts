import type { WorkspacePathFolder } from '@vorn/plugin-work-sessions/contracts';
import { pathWithFolder } from '../../shared/pathWithFolder';
import {
  addressedFileTarget,
  bareNameTarget,
  fileParentSuffixes,
  type FileLinkTarget,
  inlineCodeFileTarget,
  resolveWorkspaceFileTarget,
  splitTokenPunctuation,
} from './detect';

interface Node {
  type: string;
  value?: string;
  url?: string;
  children?: Node[];
  data?: { hProperties?: Record<string, unknown> };
}

/** What a link or a piece of code carries into the document. */
export interface FileMark {
  target: FileLinkTarget;
  /** It becomes a link only once the file is known to exist. */
  isGuess?: true;
  /** The guess may leave out the beginning of its path, as a link may. */
  isPathEnd?: true;
  parentSuffix?: string;
}

export interface FileLinkOptions {
  folders: readonly WorkspacePathFolder[];
  /** The file that is shown, from which its links count. */
  relativeTo?: string;
  /** Also words of the text can be links. */
  linksWords?: boolean;
}

/** Of a link that was made of a word. */
export const WORD_ADDRESS = '#';

const OPAQUE = new Set(['code', 'inlineCode', 'link', 'linkReference', 'html']);
/** In the document it is the attribute `data-file-mark`. */
const MARK = 'dataFileMark';

const marked = (node: Node, mark: FileMark): Node => ({
  ...node,
  data: { ...node.data, hProperties: { ...node.data?.hProperties, [MARK]: JSON.stringify(mark) } },
});

export const readFileMark = (text: unknown): FileMark | undefined =>
  typeof text === 'string' ? (JSON.parse(text) as FileMark) : undefined;

/**
 * A remark plugin that marks what names a file. It answers new nodes and leaves those it gets alone, and looks at each
 * block of a text that grows only once.
 */
export function createRemarkFileLinks({ folders, relativeTo, linksWords = false }: FileLinkOptions) {
  const known = new WeakMap<Node, { node: Node; marks: FileMark[] }>();
  const pathOf = ({ target }: FileMark) => pathWithFolder(target, folders);

  function markWords({ value = '' }: Node, marks: FileMark[]): Node[] | undefined {
    const nodes: Node[] = [];
    let done = 0;
    for (const { 0: token, index } of value.matchAll(/\S+/g)) {
      const [before, word] = splitTokenPunctuation(token);
      const target = word ? resolveWorkspaceFileTarget(word, folders, relativeTo) : undefined;
      if (!target) continue;
      const start = index + before.length;
      const mark: FileMark = { target, isGuess: true };
      marks.push(mark);
      if (start > done) nodes.push({ type: 'text', value: value.slice(done, start) });
      // The address itself would be taken for one with a scheme when it ends in a line.
      nodes.push(marked({ type: 'link', url: WORD_ADDRESS, children: [{ type: 'text', value: word }] }, mark));
      done = start + word.length;
    }
    if (nodes.length === 0) return undefined;
    return done < value.length ? [...nodes, { type: 'text', value: value.slice(done) }] : nodes;
  }

  function markNode(node: Node, marks: FileMark[], isInLink: boolean): Node {
    const keep = (mark: FileMark) => {
      marks.push(mark);
      return marked(node, mark);
    };
    if (node.type === 'inlineCode' && !isInLink) {
      const text = node.value ?? '';
      const path = inlineCodeFileTarget(text, folders, relativeTo);
      if (path) return keep({ target: path, isGuess: true, ...(linksWords && { isPathEnd: true }) });
      const name = linksWords ? bareNameTarget(text, folders) : undefined;
      return name ? keep({ target: name, isGuess: true }) : node;
    }
    if (node.type === 'link' && node.url) {
      const target = resolveWorkspaceFileTarget(node.url, folders, relativeTo);
      if (target) return keep({ target });
      const other = node.url.startsWith('#') ? undefined : addressedFileTarget(node.url, folders, relativeTo);
      if (other) return keep({ target: other, isGuess: true });
    }
    if (!node.children) return node;
    const isLink = isInLink || node.type === 'link' || node.type === 'linkReference';
    const children = node.children.flatMap((child) => {
      const isWord = linksWords && child.type === 'text' && !OPAQUE.has(node.type) && !isLink;
      return (isWord && markWords(child, marks)) || [markNode(child, marks, isLink)];
    });
    return children.some((child, index) => child !== node.children?.[index]) ? { ...node, children } : node;
  }

  function markBlock(block: Node) {
    const before = known.get(block);
    if (before) return before;
    const marks: FileMark[] = [];
    const result = { node: markNode(block, marks, false), marks };
    known.set(block, result);
    return result;
  }

  return () => (tree: Node) => {
    const blocks = (tree.children ?? []).map(markBlock);
    const suffixes = fileParentSuffixes(blocks.flatMap(({ marks }) => marks.map(pathOf)));
    return {
      ...tree,
      children: blocks.map(({ node, marks }) =>
        marks.some((mark) => suffixes.has(pathOf(mark))) ? withSuffixes(node, suffixes, pathOf) : node,
      ),
    };
  };
}

function withSuffixes(node: Node, suffixes: ReadonlyMap<string, string>, pathOf: (mark: FileMark) => string): Node {
  const mark = readFileMark(node.data?.hProperties?.[MARK]);
  const parentSuffix = mark && suffixes.get(pathOf(mark));
  const named = mark && parentSuffix ? marked(node, { ...mark, parentSuffix }) : node;
  return named.children
    ? { ...named, children: named.children.map((child) => withSuffixes(child, suffixes, pathOf)) }
    : named;
}
