/*
 * Lists environments below a search box and a sort menu, whose values are local state. Each render
 * searches the full list, sorts what is left and draws one row for each environment, keyed by its
 * prefix. The rows carry out nothing themselves: opening, cloning and deleting hand the
 * environment to callbacks that come from the caller and pass through the list untouched.
 */
import { Button, EmptyState, SearchBox, SettingsList, SettingsRow, SortMenu } from '@vorn/ui';
import { useState } from 'react';
import type { CondaEnvironment } from '../../contracts';
import { environmentLabel } from '../data/environmentNames';
import {
  ENVIRONMENT_SORT_FIELDS,
  type EnvironmentSorting,
  searchEnvironments,
  sortEnvironments,
} from '../data/environmentList';
import { EnvironmentMenu } from './EnvironmentMenu';

/**
 * Shared by the list and its rows, so a callback added here is passed down by the spread without
 * further wiring.
 */
interface RowActions {
  onOpen: (environment: CondaEnvironment) => void;
  onClone: (environment: CondaEnvironment) => void;
  onDelete: (environment: CondaEnvironment) => void;
}

/**
 * Expects at least one environment. With none, the result would be empty as well and the message
 * would blame the search.
 */
export function EnvironmentList({ environments, ...actions }: RowActions & { environments: CondaEnvironment[] }) {
  // Search and sorting live as long as this component. Opening an environment replaces the list,
  // so coming back starts with no search and names in ascending order.
  const [search, setSearch] = useState('');
  const [sorting, setSorting] = useState<EnvironmentSorting>({ field: 'name', direction: 'asc' });
  // Computed and not stored, so a refetched list or a changed search shows at once, with no second
  // copy to keep in step.
  const shown = sortEnvironments(searchEnvironments(environments, search), sorting);
  return (
    <div className="grid gap-2">
      <div className="flex gap-2">
        <SearchBox
          label="Search environments"
          value={search}
          onChange={setSearch}
          data-qa-id="environments-search-input"
        />
        <SortMenu
          label="Sort environments"
          fields={ENVIRONMENT_SORT_FIELDS}
          sorting={sorting}
          onSortingChange={setSorting}
          data-qa-id="environments-sort-menu"
        />
      </div>
      {shown.length === 0 ? (
        <EmptyState
          data-qa-id="environments-conda-empty-filtered"
          title="No environments match"
          description="Try a different name or location."
        >
          <Button variant="outline" size="sm" onClick={() => setSearch('')}>
            Clear search
          </Button>
        </EmptyState>
      ) : (
        <SettingsList role="list" aria-label="Conda environments" data-qa-id="environments-conda-list">
          {shown.map((environment) => (
            <EnvironmentRow key={environment.prefix} environment={environment} {...actions} />
          ))}
        </SettingsList>
      )}
    </div>
  );
}

/**
 * The menu sits beside the open button and not inside it, so using the menu does not also open the
 * environment. An environment with an empty name gets no menu and can only be opened, which
 * matches the clone dialog's refusal of such a source.
 */
function EnvironmentRow({ environment, onOpen, onClone, onDelete }: RowActions & { environment: CondaEnvironment }) {
  const label = environmentLabel(environment);
  return (
    <SettingsRow.Row role="listitem" data-qa-id="environments-conda-row">
      <SettingsRow.Button
        aria-label={`Open ${label}`}
        onClick={() => onOpen(environment)}
        data-qa-id="environments-conda-row-open"
      >
        <SettingsRow.Content>
          <SettingsRow.Title data-qa-id="environments-conda-name">{label}</SettingsRow.Title>
          <SettingsRow.Description data-qa-id="environments-conda-prefix">{environment.prefix}</SettingsRow.Description>
        </SettingsRow.Content>
      </SettingsRow.Button>
      {environment.name !== '' && (
        <SettingsRow.Actions>
          <EnvironmentMenu
            button={
              <Button
                variant="ghost"
                size="icon-sm"
                aria-label={`Actions for ${label}`}
                data-qa-id="environments-row-actions"
                className="opacity-0 group-focus-within/summary-card:opacity-100 group-hover/summary-card:opacity-100 data-popup-open:opacity-100"
              />
            }
            onClone={() => onClone(environment)}
            onDelete={() => onDelete(environment)}
          />
        </SettingsRow.Actions>
      )}
    </SettingsRow.Row>
  );
}
