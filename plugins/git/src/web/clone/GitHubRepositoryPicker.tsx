/*
 * Lets a person pick a repository from a searchable list, or type the name of one that is not in
 * it. The status of the GitHub CLI comes first: unless it is ready, a notice takes the place of
 * the list. Picking a listed repository hands it over at once, while a typed name is resolved
 * first. Reloading and checking again write their answers into the query cache, from which the
 * component renders.
 */
import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { messageOf } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import {
  Alert,
  AlertDescription,
  AlertTitle,
  Badge,
  Button,
  Spinner,
  VirtualCommand,
  VirtualCommandInput,
  VirtualCommandList,
} from '@vorn/ui';
import { BookMarked, CircleAlert, Download, Lock, RefreshCw } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { type GitHubRepository, githubRepositoriesObject, repositoryObject } from '../../contracts';
import { githubCliStatusQuery, githubRepositoriesQuery } from './cloneQueries';
import { GitHubCliUnavailableNotice } from './GitHubCliUnavailableNotice';
import { buildRepositoryEntries, type RepositoryEntry } from './repositoryEntries';

/** What stands between backticks is shown as code. */
const GitErrorCallout = ({ title, message }: { title: string; message: string }) => (
  <Alert variant="destructive">
    <CircleAlert />
    <AlertTitle>{title}</AlertTitle>
    <AlertDescription>
      {message
        .split(/(`[^`]+`)/)
        .map((part) => (part.startsWith('`') ? <code key={part}>{part.slice(1, -1)}</code> : part))}
    </AlertDescription>
  </Alert>
);

/**
 * The widths serve as React keys as well, so no number may occur twice.
 */
const RepositoryListSkeleton = () => (
  <div role="status" aria-label="Loading repositories…" className="flex flex-col gap-3 px-1 py-2 text-left">
    {[24, 56, 40, 64, 48, 36, 60, 44, 52].map((width) => (
      <span key={width} style={{ width: `${width}%` }} className="h-3 animate-pulse rounded-sm bg-state-selected" />
    ))}
  </div>
);

interface GitHubRepositoryPickerProps {
  /**
   * Gets a listed repository, or one that a lookup has found.
   */
  onChoose: (repository: GitHubRepository) => void;
}

/** The repositories that the person can reach, and a way to any other. */
export function GitHubRepositoryPicker({ onChoose }: GitHubRepositoryPickerProps) {
  const queries = useQueryClient();
  const repository = useDomainObject(repositoryObject);
  const github = useDomainObject(githubRepositoriesObject);
  const status = useQuery(githubCliStatusQuery(repository));
  const isReady = status.data === 'ready';
  const listQuery = githubRepositoriesQuery(github, isReady);
  const list = useQuery(listQuery);
  const isRefreshing = list.data?.refreshing === true;
  // A list can arrive while it is still being refreshed. The event then invalidates the query so
  // that the new list is fetched, and the subscription lasts only as long as the data says
  // `refreshing`.
  useEffect(() => {
    if (!github || !isRefreshing) return undefined;
    const stop = github.on('refreshed', () => void queries.invalidateQueries({ queryKey: listQuery.queryKey }));
    return () => void stop();
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- The key never changes.
  }, [github, isRefreshing, queries]);

  const [search, setSearch] = useState('');
  // Holds the trimmed text as it is now, for a lookup that ends after more has been typed.
  const typed = useRef('');
  const repositories = list.data?.repositories;
  const groups = useMemo(() => buildRepositoryEntries(repositories ?? [], search), [repositories, search]);
  const reload = useMutation({
    mutationFn: async () => {
      const fresh = await github?.methods.list({ refresh: true });
      // Putting the answer under the key of the list query shows it without a second request.
      if (fresh) queries.setQueryData(listQuery.queryKey, fresh);
    },
  });
  // The name travels with the answer so that `onSuccess` can compare it. If `me/app` is looked up
  // and the text becomes `me/apple` meanwhile, the answer for `me/app` is dropped.
  const lookup = useMutation({
    async mutationFn(name: string) {
      if (!github) throw new Error('The repository could not be looked up.');
      return { name, found: await github.methods.resolve({ repository: name }) };
    },
    // An answer about what is no longer typed chooses nothing.
    onSuccess({ name, found }) {
      if (name === typed.current) onChoose(found);
    },
  });
  const change = (text: string) => {
    setSearch(text);
    typed.current = text.trim();
    // Clears the error and the pending state of the last lookup, which belong to the text before.
    // It does not stop a request that is under way, hence the comparison in `onSuccess`.
    lookup.reset();
  };

  // Stands below the hooks, which must run in the same order on each render.
  if (!repository || !github) {
    return <GitHubCliUnavailableNotice status="unavailable" onCheckAgain={async () => {}} />;
  }
  // A query that failed counts as fetched too, but has no data, and shows as `error`. Before the
  // first answer the list with its skeleton appears instead of a notice.
  if (status.isFetched && status.data !== 'ready') {
    const checkAgain = async () => {
      // Once `ready` is in the cache, this notice gives way to the list.
      const { status: fresh } = await repository.methods.githubCliStatus({ force: true });
      queries.setQueryData(githubCliStatusQuery(repository).queryKey, fresh);
    };
    return <GitHubCliUnavailableNotice status={status.data ?? 'error'} onCheckAgain={checkAgain} />;
  }

  const isReloading = reload.isPending || isRefreshing;
  // A query that is disabled and has no data is pending as well, so the skeleton also covers the
  // time in which the status is still unknown.
  const isLoading = status.isPending || list.isPending;
  // The error of a reload goes before that of the query. The list loaded earlier can still stand
  // above it.
  const loadError = reload.error ?? list.error;
  // An account without repositories is told apart from a search without matches.
  const noEntries =
    repositories?.length === 0
      ? 'No repositories found for this GitHub account.'
      : 'No repositories match your search.';
  // An entry without a repository stands for the typed text itself, and shows when it is being
  // looked up.
  const renderEntry = ({ repository: entry }: RepositoryEntry) => {
    if (!entry) {
      return lookup.isPending ? (
        <>
          <Spinner className="size-3.5" />
          <span className="truncate">Checking {search.trim()}…</span>
        </>
      ) : (
        <>
          <Download />
          <span className="truncate">Clone {search.trim()}</span>
        </>
      );
    }
    return (
      <>
        {entry.isPrivate ? <Lock role="img" aria-label="Private" /> : <BookMarked aria-hidden />}
        <span className="truncate">{entry.name}</span>
        {entry.isArchived && <Badge variant="outline">Archived</Badge>}
      </>
    );
  };
  return (
    <div className="grid gap-3">
      <VirtualCommand
        label="Repositories"
        groups={groups}
        search={search}
        onSelect={({ repository: entry }) => {
          // A second Enter during a lookup does nothing, so one name is not asked for twice at a
          // time.
          if (entry) onChoose(entry);
          else if (!lookup.isPending) lookup.mutate(search.trim());
        }}
        renderEntry={renderEntry}
        className="rounded-lg border"
      >
        <VirtualCommandInput
          autoFocus
          value={search}
          onValueChange={change}
          placeholder="Search repositories or enter owner/name"
          aria-label="Search repositories or enter owner/name"
        >
          <Button
            variant="ghost"
            size="icon-xs"
            aria-label="Reload repositories"
            disabled={!isReady || isLoading || isReloading}
            onClick={() => reload.mutate()}
            className="text-muted-foreground"
          >
            <RefreshCw className={isReloading ? 'animate-spin' : undefined} />
          </Button>
        </VirtualCommandInput>
        <VirtualCommandList
          className="max-h-63"
          empty={isLoading ? <RepositoryListSkeleton /> : list.isError ? null : noEntries}
        />
      </VirtualCommand>
      {lookup.error && (
        <GitErrorCallout
          title={`Can't use ${search.trim()}`}
          message={messageOf(lookup.error, 'The repository could not be looked up.')}
        />
      )}
      {loadError && (
        <GitErrorCallout
          title="Couldn't load your repositories"
          message={messageOf(loadError, 'The repository list could not be loaded.')}
        />
      )}
    </div>
  );
}
