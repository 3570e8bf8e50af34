import type { FileTree as FileTreeModel } from '@pierre/trees';
import { RefreshCw, Search } from 'lucide-react';
import {
  type KeyboardEvent,
  type Ref,
  useDeferredValue,
  useEffect,
  useEffectEvent,
  useRef,
  useSyncExternalStore,
} from 'react';
import { TipButton } from '../button/TipButton';
import { InputGroup, InputGroupAddon, InputGroupInput } from '../forms/InputGroup';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../popups/Select';
import { focusTree } from './FileTree';
import { searchTree } from './updateTreePaths';

interface FileTreeHeaderProps {
  model: FileTreeModel;
  folders: readonly { path: string; label: string }[];
  folder: string;
  onFolderChange: (folder: string) => void;
  search: string;
  onSearchChange: (search: string) => void;
  searchLabel: string;
  searchRef?: Ref<HTMLInputElement>;
  searchDisabled?: boolean;
  refreshLabel: string;
  refreshDisabled: boolean;
  isLoading: boolean;
  onRefresh: () => void;
}

/** The file whose whole name or path was typed, and of several the one that lies highest. Else the first that matches. */
function findMeant(matches: readonly string[], typed: string): string | undefined {
  const files = matches.filter((path) => !path.endsWith('/'));
  const end = `/${typed.trim().normalize().toLowerCase()}`;
  const depthOf = (path: string) => path.split('/').length;
  const named = files.filter((path) => `/${path}`.normalize().toLowerCase().endsWith(end));
  return named.toSorted((one, other) => depthOf(one) - depthOf(other))[0] ?? files[0];
}

/** What stands above a tree of files: its folder, where there are several, the search, and the way to read it anew. */
export function FileTreeHeader({
  model,
  folders,
  folder,
  onFolderChange,
  search,
  onSearchChange,
  ...props
}: FileTreeHeaderProps) {
  const hasMatch = useSyncExternalStore(
    (onChange) => model.subscribe(onChange),
    () => model.getSearchValue() === '' || model.getSearchMatchingPaths().length > 0,
  );
  // Who opens a match sees it among all files again: the tree ends the search by itself.
  const isSearching = useSyncExternalStore(
    (onChange) => model.subscribe(onChange),
    () => model.getSearchValue() !== '',
  );
  /** What the tree was last asked to find. */
  const asked = useRef('');
  const find = (text: string) => {
    asked.current = text.trim() ? text : '';
    searchTree(model, asked.current);
  };
  // Among tens of thousands of files that takes a while. The letter shows first, and whoever goes on typing waits once.
  const wanted = useDeferredValue(search);
  const findWanted = useEffectEvent(() => find(wanted));
  useEffect(() => findWanted(), [model, wanted]);
  const wasSearching = useRef(false);
  const onSearching = useEffectEvent(() => {
    if (wasSearching.current && !isSearching && asked.current) onSearchChange('');
    wasSearching.current = isSearching;
  });
  useEffect(() => onSearching(), [isSearching]);
  const onKeyDown = (event: KeyboardEvent) => {
    const isChoice = event.key === 'ArrowDown' || event.key === 'Enter';
    if (isChoice && asked.current !== (search.trim() ? search : '')) find(search);
    if (event.key === 'ArrowDown') focusTree(model);
    else if (event.key === 'Enter') {
      const first = findMeant(model.getSearchMatchingPaths(), search);
      if (!first) return;
      for (const path of model.getSelectedPaths()) model.getItem(path)?.deselect();
      // As a click does, which opens what it selects.
      model.getItem(first)?.select();
      onSearchChange('');
      // Who has found the file no longer writes here: an editor that opens gets the keyboard.
      focusTree(model);
    } else if (event.key === 'Escape' && search) onSearchChange('');
    else return;
    event.preventDefault();
  };
  return (
    <div className="flex flex-none flex-col gap-1 px-2 pt-1 pb-2">
      {folders.length > 1 && (
        <Select
          items={Object.fromEntries(folders.map(({ path, label }) => [path, label]))}
          value={folder}
          onValueChange={(next) => next && next !== folder && onFolderChange(next)}
        >
          <SelectTrigger aria-label="Workspace folder" size="sm" className="w-full">
            <SelectValue />
          </SelectTrigger>
          <SelectContent>
            {folders.map(({ path, label }) => (
              <SelectItem key={path} value={path} title={path}>
                {label}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      )}
      <div className="flex items-center gap-1">
        <InputGroup className="h-control-sm min-w-0 flex-1">
          <InputGroupAddon>
            <Search />
          </InputGroupAddon>
          <InputGroupInput
            ref={props.searchRef}
            aria-label={props.searchLabel}
            placeholder="Search files"
            disabled={props.searchDisabled ?? false}
            value={search}
            onChange={(event) => onSearchChange(event.target.value)}
            onKeyDown={onKeyDown}
          />
        </InputGroup>
        <TipButton
          aria-label={props.refreshLabel}
          size="icon-sm"
          disabled={props.refreshDisabled}
          onClick={props.onRefresh}
        >
          <RefreshCw className={props.isLoading ? 'size-3.5 animate-spin' : 'size-3.5'} />
        </TipButton>
      </div>
      {/* The tree shows all of its files then. */}
      <p role="status" className="px-1.5 text-xs text-muted-foreground empty:hidden">
        {search.trim() && !hasMatch && !props.isLoading && 'None of these files matches.'}
      </p>
    </div>
  );
}
