/*
 * Renders the draft of a Markdown file as a page to read, with links to files, diagrams,
 * highlighted code and pictures from the same folder. It works from the draft, so words that are
 * not saved yet show as well. Two things hold the reader's place: the scroll position is
 * remembered for each pane and file, and useSteadyWords makes up for edits further up. The
 * markdown extensions and components are memoized, because MarkdownView gets them again at each
 * render.
 */
import { useQuery } from '@tanstack/react-query';
import { chordLabel } from '@vorn/kernel/keys';
import { useCommandChord, useContextKey, useKernel } from '@vorn/kernel/react';
import { FindScope, type MarkdownComponents } from '@vorn/ui';
import { MarkdownView } from '@vorn/ui/markdown';
import { mermaidMarkdownComponents } from '@vorn/ui/media';
import { ReadableText, ReadingContext, useReadingPlace } from '@vorn/ui/reading';
import { type ComponentProps, useCallback, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { PaneMemory, pathGlob, watchFileChanges } from '@vorn/plugin-work-sessions/contracts';
import { documentsObject, joinWorkspacePath } from '../../contracts';
import { createExistenceBatcher, createFileLinkMarkdown } from '../file-links/createFileLinkMarkdown';
import { addressedFileTarget } from '../file-links/detect';
import type { FileViewProps } from '../pane/viewers';
import { useFilesServices } from '../services';
import { PreviewCode } from './PreviewCode';
import { useSteadyWords } from './useSteadyWords';

/** A picture of the same folder. Pictures from elsewhere are not fetched: their words stand in their place. */
function FolderImage({
  folder,
  relativeTo,
  src = '',
  alt,
}: Pick<ComponentProps<'img'>, 'src' | 'alt'> & { folder: string; relativeTo: string }) {
  const { sdk } = useFilesServices();
  const words = alt || src;
  // Worked out against this one folder, with the Markdown file's own path as the starting point.
  // Without a target the query stays disabled and the words are shown.
  const target = addressedFileTarget(src, [{ path: folder, isPrimary: true }], relativeTo);
  const path = target && joinWorkspacePath(folder, target.relativePath);
  const { data: file, refetch } = useQuery({
    queryKey: ['vorn.files', 'image', path],
    // The query must not answer undefined, which React Query takes for an error, so a missing
    // object or file becomes null.
    queryFn: async () => (target && (await sdk.domainObjects.get(documentsObject)?.methods.read(target))) ?? null,
    enabled: target !== undefined,
  });
  // The query alone would not notice that the picture was changed on disk, so a change to exactly
  // this path fetches it again.
  useEffect(() => {
    if (!path) return undefined;
    const stop = watchFileChanges(sdk, { includes: [pathGlob(path)] }, () => void refetch());
    return () => void stop();
  }, [sdk, path, refetch]);
  return file?.kind === 'image' ? (
    <img src={`data:${file.mimeType};base64,${file.base64}`} alt={alt ?? ''} className="inline max-w-full rounded-xs" />
  ) : (
    <span className="text-muted-foreground">{words}</span>
  );
}

/** How far the pages of panes were scrolled. */
const scrolled = new PaneMemory<number>(100, 'pages');

/** A Markdown file as a page to read. */
export function MarkdownFileView({
  workSessionId,
  paneId,
  workspaceDirectory,
  relativePath,
  document,
  openFile,
  keyboardRef,
}: FileViewProps) {
  const { sdk, queries, reading } = useFilesServices();
  const scroller = useRef<HTMLDivElement>(null);
  // The path is part of the key, so two files shown in the same pane do not take over each other's
  // position.
  const memory = `${paneId} ${relativePath}`;
  // A layout effect goes back before the browser paints, so a page that already has a height does
  // not flash its top first.
  useLayoutEffect(() => {
    const page = scroller.current;
    if (!page) return undefined;
    let frame = 0;
    // The tab around the page can come to the front a moment later, and go a moment earlier.
    const goBack = () => {
      if (page.clientHeight === 0) frame = requestAnimationFrame(goBack);
      else page.scrollTop = scrolled.recall(memory) ?? 0;
    };
    goBack();
    return () => {
      cancelAnimationFrame(frame);
      // A page without a height has no position worth keeping: storing its 0 would overwrite the
      // place that the person had reached.
      if (page.clientHeight > 0) scrolled.keep(memory, page.scrollTop);
    };
  }, [memory]);
  useSteadyWords(scroller, document.draft);
  // The same element serves the scrolling here and the pane's keyboard focus. The callback keeps
  // its identity, since React would otherwise detach and attach the ref at each render.
  const ref = useCallback(
    (page: HTMLDivElement | null) => {
      scroller.current = page;
      keyboardRef(page);
    },
    [keyboardRef],
  );
  const place = useReadingPlace(reading, { workSessionId, paneId, chatId: null });
  const shortcut = chordLabel(useCommandChord('vorn.files/toggle-focus'), useKernel().keyboard.platform);
  const isSecondary = useContextKey('kernel/secondaryWindow');
  // A new img function would be a new component type to React, which would unmount each picture
  // and mount it again whenever a letter is typed.
  const { extensions, components } = useMemo(() => {
    const folders = [{ path: workspaceDirectory, isPrimary: true }];
    const existence = createExistenceBatcher(sdk);
    const services = { sdk, queries, existence, workSessionId, onOpenFile: openFile };
    const elements: MarkdownComponents = {
      pre: PreviewCode,
      // An address that is not a string is left out, and FolderImage then falls back to its empty
      // default.
      img: ({ src, alt }) => (
        <FolderImage
          folder={workspaceDirectory}
          relativeTo={relativePath}
          {...(typeof src === 'string' && { src })}
          {...(alt && { alt })}
        />
      ),
    };
    return {
      extensions: [createFileLinkMarkdown({ folders, relativeTo: relativePath }, services), mermaidMarkdownComponents],
      components: elements,
    };
  }, [sdk, queries, workSessionId, workspaceDirectory, relativePath, openFile]);
  return (
    <FindScope placeholder="Find in file" qaPrefix="file-find" className="min-h-0 flex-1">
      <div
        ref={ref}
        role="region"
        aria-label={relativePath}
        tabIndex={-1}
        data-qa-id="files-markdown-preview"
        className="chat-text h-full overflow-y-auto outline-hidden"
      >
        <ReadingContext value={place}>
          <ReadableText
            kind="file"
            hasText={document.draft.trim() !== ''}
            rail={isSecondary ? undefined : { qaId: 'files-focus-rail', shortcut }}
            className="max-w-204 px-6 py-5"
          >
            <MarkdownView text={document.draft} extensions={extensions} components={components} />
          </ReadableText>
        </ReadingContext>
      </div>
    </FindScope>
  );
}
