/*
 * Switches between the list of environments and the page of the chosen one. The choice is a
 * prefix, looked up in the loaded list on each render, so the detail page gets the current object
 * and a prefix that is not found leads back to the list. The list part turns the query's state
 * into a view and owns the dialogs opened from there, while choosing a row sends its prefix up to
 * `select`. The install link dialog stands beside both views and so outlasts a switch between
 * them.
 */
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
  EmptyState,
  SettingsSectionHeading,
  SettingTarget,
  useDialog,
} from '@vorn/ui';
import { ChevronDown, FileInput, Plus } from 'lucide-react';
import type { CondaEnvironment } from '../../contracts';
import { CreateEnvironmentDialog } from '../create/CreateEnvironmentDialog';
import { useChangesElsewhere } from '../data/conda';
import { useSelectedEnvironment } from '../data/useSelectedEnvironment';
import { ImportEnvironmentFileDialog } from '../import/ImportEnvironmentFileDialog';
import { PackageInstallLinkDialog } from '../install-link/PackageInstallLinkDialog';
import { usePackageInstallLink } from '../install-link/usePackageInstallLink';
import { EnvironmentDetailPending } from './DetailHeader';
import { EnvironmentDetailPage } from './EnvironmentDetailPage';
import { CloneEnvironmentDialog } from './CloneEnvironmentDialog';
import { DeleteEnvironmentDialog } from './DeleteEnvironmentDialog';
import { EnvironmentList } from './EnvironmentList';
import { EnvironmentsLoading } from './EnvironmentsLoading';
import { CondaLoadErrorState, CondaStartingState } from './LoadStates';
import { useEnvironmentList } from './useEnvironmentList';

/** All conda environments, or the one that is chosen. */
export function EnvironmentsPage() {
  useChangesElsewhere();
  const { list, startingSince } = useEnvironmentList();
  const [selected, select] = useSelectedEnvironment();
  const [link, dismissLink] = usePackageInstallLink();
  // Drops the choice first, so the list shows without waiting, and then refetches it in the
  // background.
  const back = () => {
    select(undefined);
    void list.refetch();
  };
  // Undefined when nothing is chosen, while the list has no data yet, or when no environment has
  // this prefix.
  const open = list.data?.find(({ prefix }) => prefix === selected);

  function page() {
    // The key makes React mount a new page for another prefix. Without it the selection, the open
    // dialogs and the update count of one environment would carry over to the next.
    if (open) return <EnvironmentDetailPage key={open.prefix} environment={open} onBack={back} />;
    // Applies only until the list has settled. If the list then lacks the prefix or fails to load,
    // the list page takes over and shows the environments or the error.
    if (selected !== undefined && list.isPending) return <EnvironmentDetailPending prefix={selected} onBack={back} />;
    return <ListPage list={list} startingSince={startingSince} onOpen={select} />;
  }
  return (
    <>
      {page()}
      {link && (
        <PackageInstallLinkDialog
          key={link.id}
          request={link.request}
          onDone={dismissLink}
          onOpenEnvironment={select}
        />
      )}
    </>
  );
}

function ListPage({
  list,
  startingSince,
  onOpen,
}: ReturnType<typeof useEnvironmentList> & { onOpen: (prefix: string) => void }) {
  const creating = useDialog<true>();
  const importing = useDialog<true>();
  // Cloning and deleting carry the environment of the row that asked, while creating and importing
  // only need a mark that they are open.
  const cloning = useDialog<CondaEnvironment>();
  const deleting = useDialog<CondaEnvironment>();
  const retry = () => void list.refetch();

  // Loaded data comes first, then the notice that conda is starting, and only then plain loading
  // or an error. While `startingSince` is set, a failed query therefore shows as a start in
  // progress and not as an error.
  function body() {
    if (list.isSuccess) {
      return list.data.length === 0 ? (
        <EmptyState
          data-qa-id="environments-conda-empty"
          title="No conda environments found"
          description="Create an environment or import one from an environment file."
        />
      ) : (
        <EnvironmentList
          environments={list.data}
          onOpen={({ prefix }) => onOpen(prefix)}
          onClone={cloning.show}
          onDelete={deleting.show}
        />
      );
    }
    if (startingSince !== undefined) return <CondaStartingState since={startingSince} onRetry={retry} />;
    // Success is ruled out above, so a query that is not pending has failed and `list.error` is
    // set.
    return list.isPending ? <EnvironmentsLoading /> : <CondaLoadErrorState error={list.error} onRetry={retry} />;
  }

  return (
    <>
      <SettingsSectionHeading
        actions={
          <SettingTarget setting="vorn.environments/new-environment">
            <NewEnvironmentMenu onCreate={() => creating.show(true)} onImport={() => importing.show(true)} />
          </SettingTarget>
        }
      />
      {body()}
      {creating.subject && <CreateEnvironmentDialog frame={creating.frame} />}
      {importing.subject && <ImportEnvironmentFileDialog frame={importing.frame} />}
      {cloning.subject && <CloneEnvironmentDialog environment={cloning.subject} frame={cloning.frame} />}
      {deleting.subject && <DeleteEnvironmentDialog environment={deleting.subject} frame={deleting.frame} />}
    </>
  );
}

/**
 * Puts both ways to a new environment behind one button. The entries only open dialogs, which the
 * list page renders outside this menu, so they stay when the menu closes.
 */
const NewEnvironmentMenu = ({ onCreate, onImport }: { onCreate: () => void; onImport: () => void }) => (
  <DropdownMenu>
    <DropdownMenuTrigger render={<Button size="sm" data-qa-id="environments-new-menu" />}>
      <Plus data-icon="inline-start" />
      New environment
      <ChevronDown data-icon="inline-end" className="size-3" />
    </DropdownMenuTrigger>
    <DropdownMenuContent align="end">
      <DropdownMenuItem onClick={onCreate} data-qa-id="environments-create-item">
        <Plus />
        Create new
      </DropdownMenuItem>
      <DropdownMenuItem onClick={onImport} data-qa-id="environments-import-item">
        <FileInput />
        Import file
      </DropdownMenuItem>
    </DropdownMenuContent>
  </DropdownMenu>
);
