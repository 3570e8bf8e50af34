/*
 * Draws one model as a collapsible row with icon, status line and a menu of actions, and below it
 * the settings beside the facts about the model. Whether the row is open is the caller's state:
 * both the row and its toggle work through the surrounding Collapsible, which reports to
 * onOpenChange. The action types build on those of the about panel, so one set of callbacks serves
 * menu and panel alike.
 */
import {
  Button,
  Collapsible,
  CollapsibleContent,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
  mergeClasses,
  revealActionTitle,
  SettingsFold,
  SettingsRow,
} from '@vorn/ui';
import { Ellipsis, FileBox, FolderOpen, Library, Trash2, Unplug } from 'lucide-react';
import type { ReactNode } from 'react';
import type { CatalogModel, LocalModel } from '../../contracts';
import { PublisherIcon } from '../catalog/PublisherIcon';
import { localModelDisplayName } from '../client/modelRecords';
import { type AboutActions, catalogQuantizationOf, LocalModelAbout } from './LocalModelAbout';

export interface RowActions extends AboutActions {
  /** A model is just being removed. */
  isRemoving: boolean;
  /**
   * Offered for every model, whereas onDelete is offered only for one with a managed file.
   */
  onRemove: (model: LocalModel) => void;
  onDelete: (model: LocalModel) => void;
}

/**
 * Chooses by what is known: the publisher's icon first, then a library icon for a catalog model or
 * a file icon for an imported one.
 */
function LocalModelIcon({ model, publisher }: { model: LocalModel; publisher: string | undefined }) {
  if (publisher) return <PublisherIcon publisher={publisher} size="lg" />;
  const Icon = model.catalog ? Library : FileBox;
  return <Icon aria-hidden className="size-4 text-muted-foreground" />;
}

/**
 * Names just the props the menu uses, while the row may still hand over all of its own.
 */
type MenuProps = Pick<RowActions, 'isRemoving' | 'onRemove' | 'onReveal' | 'onDelete'> & { model: LocalModel };

/**
 * The trigger is disabled during a removal. The list gives the same flag to each row, so one
 * removal blocks the menus of all of them. Deletion stands apart behind a separator and appears
 * only when the model has a managed file.
 */
function LocalModelActionsMenu({ model, isRemoving, onRemove, onReveal, onDelete }: MenuProps) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={`More actions for ${localModelDisplayName(model)}`}
            disabled={isRemoving}
            className="text-muted-foreground"
          />
        }
      >
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem onClick={() => onRemove(model)}>
          <Unplug />
          Remove from model server
        </DropdownMenuItem>
        <DropdownMenuItem onClick={() => onReveal(model)}>
          <FolderOpen />
          {revealActionTitle()}
        </DropdownMenuItem>
        {model.managedFile && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuItem variant="destructive" onClick={() => onDelete(model)}>
              <Trash2 />
              Delete downloaded model
            </DropdownMenuItem>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

interface LocalModelRowProps extends RowActions {
  model: LocalModel;
  /**
   * May be missing even for a model from the catalog; the row then manages with what the local
   * record says.
   */
  catalogModel: CatalogModel | undefined;
  isLoaded: boolean;
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  /** Its settings, while it is open. */
  settings: ReactNode;
}

/** A model in the list. It opens to its settings. */
export function LocalModelRow(props: LocalModelRowProps) {
  // onRemove and onDelete are not taken out here, because the menu gets them by the spread of all
  // props.
  const { model, catalogModel, isLoaded, isOpen, onOpenChange, settings, onReveal, onOpenCatalog } = props;
  const name = localModelDisplayName(model);
  // Undefined for an imported model or an unknown quantization. The status line then names the
  // source instead, for example "Not loaded · Imported GGUF".
  const quantization = catalogQuantizationOf(model, catalogModel)?.method;
  // Shared by the row trigger and the toggle, which do the same thing. The toggle is taken out of
  // the tab order, so the keyboard meets this control once.
  const label = `Toggle ${name} settings`;
  // The publisher is read only for models with a catalog record, where the model's own entry goes
  // before the catalog's. A closed row takes over the list's rounded bottom corners; in an open
  // one the content below does. A missing file is noted in the status line, but the row still
  // opens.
  return (
    <Collapsible role="listitem" open={isOpen} onOpenChange={onOpenChange}>
      <SettingsRow.Row className={isOpen ? undefined : 'rounded-b-[inherit]'}>
        <SettingsRow.Trigger aria-label={label} className="gap-3">
          <span className="grid w-4.5 flex-none place-items-center">
            <LocalModelIcon
              model={model}
              publisher={model.catalog && (model.catalog.publisher ?? catalogModel?.publisher)}
            />
          </span>
          <SettingsRow.Content>
            <SettingsRow.Title className="truncate">{name}</SettingsRow.Title>
            <SettingsRow.Description className="flex items-center gap-1.5">
              <i
                aria-hidden
                className={mergeClasses(
                  'size-1.75 flex-none rounded-full',
                  isLoaded ? 'bg-primary-ink' : 'bg-muted-foreground/50',
                )}
              />
              {isLoaded ? 'Loaded' : 'Not loaded'} · {quantization ?? (model.catalog ? 'Catalog' : 'Imported GGUF')}
              {!model.available && ' · File not found'}
            </SettingsRow.Description>
          </SettingsRow.Content>
        </SettingsRow.Trigger>
        <SettingsRow.Actions>
          <LocalModelActionsMenu {...props} />
          <SettingsRow.Toggle label={label} open={isOpen} tabIndex={-1} className="text-muted-foreground" />
        </SettingsRow.Actions>
      </SettingsRow.Row>
      <CollapsibleContent className="rounded-b-[inherit]">
        <SettingsFold role="region" aria-label={`${name} model settings`} className="@container">
          <div className="grid gap-8 @xl:grid-cols-[minmax(0,1fr)_12rem]">
            {settings}
            <LocalModelAbout
              model={model}
              catalogModel={catalogModel}
              onReveal={onReveal}
              onOpenCatalog={onOpenCatalog}
            />
          </div>
        </SettingsFold>
      </CollapsibleContent>
    </Collapsible>
  );
}
