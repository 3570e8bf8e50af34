import type { MarkdownExtensionImplementation } from '@vorn/plugin-chat/contracts';
import type { MarkdownComponents, MarkdownExtension } from '@vorn/ui';
import { type ComponentType, createElement } from 'react';
import { type FilesServices, requireDocuments } from '../services';
import { FileExistenceBatcher } from './existence';
import { type FileLinkServices, MarkdownFileLink } from './MarkdownFileLink';
import { createRemarkFileLinks, type FileLinkOptions, readFileMark, WORD_ADDRESS } from './remarkFileLinks';

type ElementProps = Record<string, unknown>;

/** Makes links of the files that a markdown text names. */
export function createFileLinkMarkdown(options: FileLinkOptions, services: FileLinkServices): MarkdownExtension {
  const decorate = (name: 'a' | 'code', components: MarkdownComponents) => {
    const Previous = (components[name] ?? name) as ComponentType<ElementProps>;
    // The mark comes as an attribute: not every view hands the node on.
    return function FileLinkElement({ 'data-file-mark': marked, ...props }: ElementProps) {
      const mark = readFileMark(marked);
      // A guess that is wrong leaves the words as they were, and not a link that leads nowhere.
      const words = mark?.isGuess && props.href === WORD_ADDRESS ? props.children : createElement(Previous, props);
      return mark ? (
        <MarkdownFileLink
          mark={mark}
          folders={options.folders}
          title={props.title as string | undefined}
          services={services}
        >
          {words as string}
        </MarkdownFileLink>
      ) : (
        words
      );
    };
  };
  return {
    keepsTree: true,
    remarkPlugins: [createRemarkFileLinks(options) as never],
    decorateComponents: (components) => ({
      ...components,
      a: decorate('a', components) as never,
      code: decorate('code', components) as never,
    }),
  };
}

export function createExistenceBatcher(sdk: Pick<FilesServices['sdk'], 'domainObjects'>) {
  return new FileExistenceBatcher(async (input) => requireDocuments(sdk).existingPaths(input));
}

/** For the replies in chats. */
export function createFileLinksExtension({
  sdk,
  queries,
}: Pick<FilesServices, 'sdk' | 'queries'>): MarkdownExtensionImplementation<MarkdownExtension> {
  const existence = createExistenceBatcher(sdk);
  return ({ workSessionId, workspaceFolders: folders }) =>
    folders.length === 0
      ? undefined
      : createFileLinkMarkdown({ folders, linksWords: true }, { sdk, queries, existence, workSessionId });
}
