/*
 * Turns a file mark in a text into a chip, and a click or a menu action on it into work on a real
 * path. The outer component decides between the chip and the plain words, asking whether the file
 * exists only for guesses. The chip looks for the file when it is used: `withFile` runs the action
 * at once for a single match and lets the person choose among several. Answers are cached in the
 * query client of the services, so links to the same path share them.
 */
import { useQuery } from '@tanstack/react-query';
import { useContributions } from '@vorn/kernel/react';
import { runAction } from '@vorn/plugin-shell/contracts';
import {
  fileType,
  groupResourceActions,
  panesObject,
  resourceActionPoint,
  type ResourceTarget,
  type WorkspacePathFolder,
} from '@vorn/plugin-work-sessions/contracts';
import {
  LateFileIcon,
  Command,
  CommandEmpty,
  CommandInput,
  CommandItem,
  CommandList,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogTitle,
  DropdownMenu,
  DropdownMenuContent,
  ResourceActionMenuGroups,
} from '@vorn/ui';
import { type MouseEvent, type ReactNode, useMemo, useState } from 'react';
import { fileBaseName, joinWorkspacePath, openFileInSession } from '../../contracts';
import { pathWithFolder } from '../../shared/pathWithFolder';
import { type FilesServices, requireDocuments } from '../services';
import { fetchFileList } from '../fileLists';
import type { FileLinkTarget } from './detect';
import type { FileExistenceBatcher } from './existence';
import type { FileMark } from './remarkFileLinks';

/**
 * For this long an answer about a link is used again without asking anew.
 */
const FRESH_MS = 30_000;

export interface FileLinkServices extends Pick<FilesServices, 'sdk' | 'queries'> {
  existence: FileExistenceBatcher;
  workSessionId: string;
  /** In the view of a file: opens another one of its folder. */
  onOpenFile?: (relativePath: string) => void;
}

interface MarkdownFileLinkProps {
  mark: FileMark;
  folders: readonly WorkspacePathFolder[];
  /** What the text says about the link. */
  title?: string | undefined;
  services: FileLinkServices;
  /** What stands there as long as the file is not known to exist. */
  children: ReactNode;
}

/** A file that the text names, as a chip that opens it. */
export function MarkdownFileLink({ children, ...link }: MarkdownFileLinkProps) {
  // `link` is everything but the children, and goes to the chip unchanged.
  const { mark, services } = link;
  const { target, isGuess, isPathEnd = false } = mark;
  const { workspaceDirectory, relativePath } = target;
  const { data: exists } = useQuery(
    {
      queryKey: ['vorn.files', 'file-exists', workspaceDirectory, relativePath, isPathEnd],
      // The exact path is asked first. The list of the whole folder is fetched only when that
      // fails and the mark allows for a path without its beginning.
      queryFn: async () =>
        (await services.existence.exists({ workspaceDirectory, relativePath })) ||
        (isPathEnd && (await isEndOfPath(services, target))),
      staleTime: FRESH_MS,
      enabled: isGuess === true,
    },
    services.queries,
  );
  // While the answer is pending, or when asking failed, `exists` is undefined and the words stay.
  // A mark that is no guess becomes a chip unchecked, and a missing file shows only on use.
  return isGuess && !exists ? children : <FileLinkChip {...link} />;
}

/** Whether the path of a file ends so. All links of a folder share one list of its files. */
async function isEndOfPath({ sdk, queries }: FileLinkServices, { workspaceDirectory, relativePath }: FileLinkTarget) {
  const { paths } = await fetchFileList(sdk, queries, workspaceDirectory);
  // The slash makes whole segments match: `src/a.ts` fits `lib/src/a.ts` but not `libsrc/a.ts`. A
  // path equal to the link's own does not match here, which the exact check before has covered.
  return paths.some((path) => path.endsWith(`/${relativePath}`));
}

/** The files that a link means: itself, or those whose path ends like it. */
async function findFiles({ sdk, queries }: FileLinkServices, { workspaceDirectory, relativePath }: FileLinkTarget) {
  const { paths, truncated } = await queries.fetchQuery({
    queryKey: ['vorn.files', 'resolve-file-link', workspaceDirectory, relativePath],
    async queryFn() {
      return requireDocuments(sdk).resolveFileLink({ workspaceDirectory, relativePath });
    },
    staleTime: FRESH_MS,
  });
  // Whoever gets a result can count on at least one path. The error is thrown outside the query,
  // so the empty answer is cached too, and another click within `FRESH_MS` fails without a new
  // search.
  if (paths.length > 0) return paths;
  throw new Error(`File not found: ${relativePath}${truncated ? '. The search was incomplete.' : ''}`);
}

function FileLinkChip({ mark, folders, title, services }: Omit<MarkdownFileLinkProps, 'children'>) {
  const { target, parentSuffix } = mark;
  const { workspaceDirectory, relativePath, line, column } = target;
  const { sdk, workSessionId, onOpenFile } = services;
  const [isBusy, setBusy] = useState(false);
  // Set while several files match. It holds what to do with the chosen one, so that one dialog
  // serves both opening and the menu's actions.
  const [choice, setChoice] = useState<{ paths: readonly string[]; run: (path: string) => void }>();
  // Where the menu was asked for; undefined means that it is closed.
  const [menuAt, setMenuAt] = useState<DOMRect>();
  const contributions = useContributions(resourceActionPoint);

  const resourceOf = (path: string): ResourceTarget => ({
    workSessionId,
    resources: [{ ref: { type: fileType.id, id: joinWorkspacePath(workspaceDirectory, path) } }],
  });

  /** Finds the file first, since a link may leave out the beginning of its path. Without one the link's own path may do. */
  async function withFile(run: (path: string) => void, { orOwnPath = false } = {}): Promise<void> {
    setBusy(true);
    await runAction(sdk, `Could not open ${fileBaseName(relativePath)}`, async () => {
      const found = findFiles(services, target);
      // With `orOwnPath` any failure of the search yields the link's own path, so the action still
      // runs.
      const paths = await (orOwnPath ? found.catch(() => [relativePath]) : found);
      // The default only satisfies the type, since `only` is used just when there is exactly one
      // path.
      const [only = relativePath] = paths;
      if (paths.length === 1) run(only);
      else setChoice({ paths, run });
    });
    setBusy(false);
  }

  const show = (path: string) => {
    const panes = sdk.domainObjects.get(panesObject);
    if (!panes) return;
    // A link without a line or column leaves the key out, rather than passing it as undefined.
    const place = { ...(line !== undefined && { line }), ...(column !== undefined && { column }) };
    const file = { workSessionId, path: joinWorkspacePath(workspaceDirectory, path), ...place };
    void runAction(sdk, `Could not open ${path}`, () => openFileInSession(panes, file));
  };
  const open = () => {
    // In the view of a file the path goes out as it stands, without a search, a choice or the
    // line.
    if (onOpenFile) onOpenFile(relativePath);
    else void withFile(show);
  };

  const groups = useMemo(() => {
    if (!menuAt) return [];
    // Offered for the link's own path, as the search waits until an action is chosen.
    const offered = groupResourceActions(contributions, resourceOf(relativePath));
    return offered.map(({ group, actions }) => ({
      group,
      actions: actions.map((action) => ({
        ...action,
        run(choiceId?: string) {
          const runFor = (path: string) => {
            // The offered action is bound to the link's path, so its counterpart for the found
            // file is looked up by key: a link `a.ts` found as `src/a.ts` runs the action made for
            // the latter. If that file has no such action, nothing runs.
            const again = groupResourceActions(contributions, resourceOf(path)).flatMap((found) => found.actions);
            void again.find(({ key }) => key === action.key)?.run(choiceId);
          };
          // A path can be copied whether or not there is a file. In the view of a file a link names the whole of it.
          if (group === 'path' && onOpenFile) runFor(relativePath);
          else void withFile(runFor, { orOwnPath: group === 'path' });
        },
      })),
    }));
    // The menu keeps what it offered when it opened.
    // oxlint-disable-next-line react-hooks/exhaustive-deps
  }, [menuAt]);

  const place = line === undefined ? '' : ` · L${line}${column === undefined ? '' : `:C${column}`}`;
  return (
    <>
      {/* A line may break beside a box even before a comma. Here it may not, nor between the word joiners and what follows. */}
      <span className="whitespace-nowrap before:content-['\2060'] after:content-['\2060']">
        <a
          href={`#${encodeURIComponent(relativePath)}`}
          title={title || pathWithFolder(target, folders)}
          aria-busy={isBusy || undefined}
          data-qa-id="file-link"
          onClick={(event: MouseEvent) => {
            // Keeps the browser from following the `#` address, which would change that of the
            // page.
            event.preventDefault();
            open();
          }}
          onContextMenu={(event: MouseEvent) => {
            // Without a session the actions have nothing to refer to, so the browser's own menu
            // appears.
            if (!workSessionId) return;
            event.preventDefault();
            // A box without size at the pointer. As each click makes a new one, the memo above
            // gathers the actions anew.
            setMenuAt(new DOMRect(event.clientX, event.clientY, 0, 0));
          }}
          className="inline-flex max-w-full items-baseline gap-1 rounded-[5px] bg-state-selected px-1.25 text-[0.92em] text-foreground hover:bg-state-selected-strong aria-busy:opacity-70"
        >
          <LateFileIcon path={relativePath} className="size-3.5 self-center" />
          <span className="truncate">
            {fileBaseName(relativePath)}
            {parentSuffix && <span className="text-muted-foreground"> · {parentSuffix}</span>}
            {place && <span className="text-muted-foreground">{place}</span>}
          </span>
        </a>
      </span>
      {menuAt && (
        <DropdownMenu open modal={false} onOpenChange={(isOpen) => !isOpen && setMenuAt(undefined)}>
          <DropdownMenuContent anchor={{ getBoundingClientRect: () => menuAt }} align="start" className="min-w-52">
            <ResourceActionMenuGroups
              qaId="file-link-menu"
              groups={[
                {
                  group: 'open',
                  actions: [
                    { key: 'open', id: 'open', title: 'Open', run: open },
                    ...groups.filter(({ group }) => group === 'open').flatMap(({ actions }) => actions),
                  ],
                },
                ...groups.filter(({ group }) => group !== 'open'),
              ]}
            />
          </DropdownMenuContent>
        </DropdownMenu>
      )}
      {choice && (
        <Dialog open onOpenChange={(isOpen) => !isOpen && setChoice(undefined)}>
          <DialogContent className="p-0">
            <DialogTitle className="sr-only">Choose a file</DialogTitle>
            <DialogDescription className="sr-only">Several workspace files match this link</DialogDescription>
            <Command label="Choose a file">
              <CommandInput placeholder="Filter matching files" />
              <CommandList>
                <CommandEmpty>No matching files.</CommandEmpty>
                {choice.paths.map((path) => (
                  <CommandItem
                    key={path}
                    value={path}
                    onSelect={() => {
                      // Closing first is possible because `choice` of this rendering still holds
                      // `run` after the state is cleared.
                      setChoice(undefined);
                      choice.run(path);
                    }}
                  >
                    <LateFileIcon path={path} />
                    <span className="wrap-anywhere">{path}</span>
                  </CommandItem>
                ))}
              </CommandList>
            </Command>
          </DialogContent>
        </Dialog>
      )}
    </>
  );
}
