/*
 * Draws the list of local models along with what stands in its place while loading, after a
 * failure, when it is empty and when a filter leaves nothing. The list holds no state of its own:
 * loaded and expanded models come in as sets of ids, and a row's toggle goes back out through
 * onExpandedChange. The caller decides which of these views to show.
 */
import {
  Button,
  Empty,
  EmptyDescription,
  EmptyHeader,
  EmptyIcon,
  EmptyTitle,
  SettingsList,
  SettingsRow,
  SkeletonBlock,
  SkeletonText,
} from '@vorn/ui';
import { Cpu, SearchX, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import type { CatalogModel, LocalModel } from '../../contracts';
import { LocalModelRow, type RowActions } from './LocalModelRow';

/**
 * The row actions are inherited so that they can pass through the list untouched.
 */
interface LocalModelListProps extends RowActions {
  models: readonly LocalModel[];
  /** By the id of the local model. */
  catalogModels: ReadonlyMap<string, CatalogModel>;
  loadedIds: ReadonlySet<string>;
  /**
   * Holds ids rather than a single one, so several rows can be open at once.
   */
  expandedIds: ReadonlySet<string>;
  onExpandedChange: (id: string, isOpen: boolean) => void;
  /**
   * Called only for open rows, so the settings of a closed row are not even created.
   */
  renderSettings: (model: LocalModel) => ReactNode;
}

/**
 * Everything not named here gathers in `actions` and goes to each row, so a new member of
 * RowActions needs no change in this component. The row's own props are set after that spread and
 * take precedence.
 */
export const LocalModelList = ({
  models,
  catalogModels,
  loadedIds,
  expandedIds,
  onExpandedChange,
  renderSettings,
  ...actions
}: LocalModelListProps) => (
  <SettingsList role="list" aria-label="Available models">
    {models.map((model) => {
      const isOpen = expandedIds.has(model.id);
      return (
        <LocalModelRow
          key={model.id}
          {...actions}
          model={model}
          catalogModel={catalogModels.get(model.id)}
          isLoaded={loadedIds.has(model.id)}
          isOpen={isOpen}
          onOpenChange={(open) => onExpandedChange(model.id, open)}
          settings={isOpen && renderSettings(model)}
        />
      );
    })}
  </SettingsList>
);

/**
 * Mimics a toolbar and two rows in the shape of the real list. The title widths double as React
 * keys, so they have to differ from each other.
 */
export const LocalModelListSkeleton = () => (
  <div role="status" aria-label="Loading models" aria-busy className="grid animate-late gap-2">
    <div className="flex gap-2">
      <SkeletonBlock className="h-control-sm flex-1" />
      <SkeletonBlock className="size-control-sm" />
    </div>
    <SettingsList>
      {['w-24', 'w-36'].map((width) => (
        <SettingsRow.Row key={width}>
          <SkeletonBlock className="size-4.5" />
          <SettingsRow.Content>
            <SettingsRow.Title>
              <SkeletonText className={width} />
            </SettingsRow.Title>
            <SettingsRow.Description>
              <SkeletonText className="w-40" />
            </SettingsRow.Description>
          </SettingsRow.Content>
        </SettingsRow.Row>
      ))}
    </SettingsList>
  </div>
);

interface EmptyBoxProps {
  icon: ReactNode;
  title: string;
  children: ReactNode;
  /**
   * Stands below the text; left out, nothing is rendered there.
   */
  action?: ReactNode;
}

/**
 * The common frame of the empty states, which differ only in icon, wording and action.
 */
const EmptyBox = ({ icon, title, children, action }: EmptyBoxProps) => (
  <Empty className="border border-dashed py-8">
    <EmptyHeader>
      <EmptyIcon variant="icon">{icon}</EmptyIcon>
      <EmptyTitle>{title}</EmptyTitle>
      <EmptyDescription>{children}</EmptyDescription>
    </EmptyHeader>
    {action}
  </Empty>
);

/**
 * A failure goes before everything else, since an empty list then says nothing about what was
 * added. hasCatalog matters only without a failure, where it decides whether the catalog is
 * suggested.
 */
export function LocalModelListEmpty({ hasFailed, hasCatalog }: { hasFailed: boolean; hasCatalog: boolean }) {
  if (hasFailed) {
    return (
      <EmptyBox icon={<TriangleAlert />} title="Models could not be loaded">
        Try reopening this page.
      </EmptyBox>
    );
  }
  return (
    <EmptyBox icon={<Cpu />} title="No models added">
      {hasCatalog
        ? 'Add a model from the catalog or import a GGUF file to get started.'
        : 'Import a GGUF file to get started.'}
    </EmptyBox>
  );
}

/**
 * For a list emptied by search or source filter rather than for one without models, so it offers
 * to clear the filters through onClear.
 */
export const LocalModelFilterEmpty = ({ onClear }: { onClear: () => void }) => (
  <EmptyBox
    icon={<SearchX />}
    title="No matching models"
    action={
      <Button variant="outline" size="sm" onClick={onClear}>
        Clear filters
      </Button>
    }
  >
    Try a different search or model source.
  </EmptyBox>
);
