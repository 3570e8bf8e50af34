/*
 * Shows a provider's models as rows with a checkbox for each ability, a row on top that sets an
 * ability for all of them, and a line for adding another. The models and the line's content live
 * in the parent, which receives a whole new array or entry for each change; the only state here is
 * which row was added last, used to scroll it into view. The Enter handler, the remove button and
 * the title row are exported for the header table, so changes to them reach both.
 */
import { Button, Checkbox, FieldError, Input, mergeClasses } from '@vorn/ui';
import { X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { duplicateModelProblem, emptyModel, type ModelEntry, newRow, type Row } from './customProviderForm';

// The columns grow with the text.
const rowClass =
  'grid grid-cols-[minmax(0,1fr)_5em_3.75em_3.5em] items-center justify-items-center *:first:justify-self-stretch *:last:justify-self-end';

/**
 * Title, rows and the line for adding are separate grids, so their columns line up only because
 * they share `rowClass`.
 */
const ModelRow = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div role="row" className={mergeClasses(rowClass, 'h-9 border-b border-border-subtle', className)}>
    {children}
  </div>
);

/**
 * `min-w-0` lets the cell become narrower than its content, which a long model ID needs in order
 * to be cut off instead of widening the row.
 */
const Cell = ({ children }: { children: ReactNode }) => (
  <span role="cell" className="flex min-w-0 items-center">
    {children}
  </span>
);

/** The two things that a model may be able to do, with the names of their boxes. */
const abilities = [
  { key: 'reasoning', all: 'Toggle reasoning support for all models', one: 'Reasoning support for' },
  { key: 'supportsImages', all: 'Toggle image input support for all models', one: 'Image input support for' },
] as const;

/**
 * Makes a key handler that runs the action on Enter. An Enter that confirms a word in an input
 * method is let through, as the text is not finished then. The default is prevented because Enter
 * in an input would otherwise submit a form around it.
 */
export const onEnter = (action: () => void) => (event: KeyboardEvent) => {
  if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
  event.preventDefault();
  action();
};

interface ModelTableProps {
  models: readonly Row<ModelEntry>[];
  /**
   * Belongs to the parent, so that a model typed but not added can still be part of what is saved.
   */
  newModel: ModelEntry;
  error: string | undefined;
  onModels: (models: Row<ModelEntry>[]) => void;
  onNewModel: (model: ModelEntry) => void;
  onError: (error: string | undefined) => void;
}

export function ModelTable({ models, newModel, error, onModels, onNewModel, onError }: ModelTableProps) {
  const list = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
  // Set only by `add`, so stored models do not cause any scrolling when the table first appears.
  const [addedId, setAddedId] = useState<string>();
  // An effect, because the row exists in the list only after the parent has rendered the new
  // array. It is then the last child, as `add` appends.
  useEffect(() => {
    // Once: whoever then scrolls to another row stays there.
    if (addedId) list.current?.lastElementChild?.scrollIntoView({ block: 'nearest' });
  }, [addedId]);
  const add = () => {
    // The next one is written there, and the button takes no keyboard without it.
    input.current?.focus();
    const id = newModel.id.trim();
    // The button is disabled for a blank ID, but Enter comes here without it.
    if (!id) return onError('Enter a model ID');
    // An exact comparison with the trimmed text: " abc " repeats "abc", while "ABC" counts as
    // another model. The typed text stays for correction.
    if (models.some((model) => model.id === id)) return onError(duplicateModelProblem(id));
    // The spread carries over the boxes ticked on the line; only the ID is replaced by its trimmed
    // form.
    const row = newRow({ ...newModel, id });
    onModels([...models, row]);
    setAddedId(row.rowId);
    // Empties the ID and unticks both boxes, so the next model does not inherit the abilities of
    // this one.
    onNewModel(emptyModel);
    return onError(undefined);
  };
  return (
    <div>
      <div role="table" aria-label="Models" className="mt-1">
        <TitleRow titles={['Model ID', 'Reasoning', 'Images']} className={rowClass} />
        <div ref={list} role="rowgroup" className="-mr-4 max-h-45 overflow-y-auto pr-2 [scrollbar-gutter:stable]">
          {models.length > 0 && (
            <ModelRow>
              <Cell>All models</Cell>
              {abilities.map(({ key, all }) => {
                // With three models, a count of 3 shows a tick, 1 or 2 the mixed state and 0 an
                // empty box. The row is left out for an empty list, where 0 of 0 would read as
                // ticked. Changing the box writes one value to every model.
                const count = models.filter((model) => model[key]).length;
                return (
                  <Cell key={key}>
                    <Checkbox
                      aria-label={all}
                      checked={count === models.length}
                      indeterminate={count > 0 && count < models.length}
                      onCheckedChange={(checked) => onModels(models.map((model) => ({ ...model, [key]: checked })))}
                    />
                  </Cell>
                );
              })}
              <Cell>{null}</Cell>
            </ModelRow>
          )}
          {models.map((model) => (
            <ModelRow key={model.rowId}>
              <Cell>
                <code title={model.id} className="truncate font-mono text-xs">
                  {model.id}
                </code>
              </Cell>
              {abilities.map(({ key, one }) => (
                <Cell key={key}>
                  <Checkbox
                    aria-label={`${one} ${model.id}`}
                    checked={model[key]}
                    onCheckedChange={(checked) =>
                      onModels(models.map((other) => (other === model ? { ...other, [key]: checked } : other)))
                    }
                  />
                </Cell>
              ))}
              <Cell>
                <RemoveButton
                  label={`Remove ${model.id}`}
                  onClick={() => onModels(models.filter((other) => other !== model))}
                />
              </Cell>
            </ModelRow>
          ))}
        </div>
      </div>
      <div className={mergeClasses(rowClass, 'h-11 pt-2')}>
        <Input
          ref={input}
          aria-label="Model ID"
          aria-invalid={error !== undefined}
          placeholder="e.g. gpt-4.1"
          autoComplete="off"
          spellCheck={false}
          className="h-control-sm w-[calc(100%-1rem)]"
          value={newModel.id}
          onChange={(event) => {
            onNewModel({ ...newModel, id: event.target.value });
            // The message concerns the typed ID, so it goes as soon as that changes; ticking a box
            // leaves it.
            onError(undefined);
          }}
          onKeyDown={onEnter(add)}
        />
        {abilities.map(({ key, one }) => (
          <Checkbox
            key={key}
            aria-label={`${one} new model`}
            checked={newModel[key]}
            onCheckedChange={(checked) => onNewModel({ ...newModel, [key]: checked })}
          />
        ))}
        <Button variant="outline" size="sm" disabled={!newModel.id.trim()} onClick={add}>
          Add
        </Button>
      </div>
      <FieldError className="pt-2">{error}</FieldError>
    </div>
  );
}

/**
 * `detail` is the browser's count of clicks in a row: 1 for a single click, 2 for the second of a
 * double one, and 0 when the button is pressed by keyboard, which therefore still works.
 */
export const RemoveButton = ({ label, onClick }: { label: string; onClick: () => void }) => (
  <Button
    variant="ghost"
    size="icon-xs"
    aria-label={label}
    className="-mr-1.25 text-muted-foreground hover:text-foreground"
    // The next row comes to its place, and is not what the second click of a double one means.
    onClick={({ detail }) => detail < 2 && onClick()}
  >
    <X />
  </Button>
);

/** The columns' titles. The last column holds what can be done with a row. */
export const TitleRow = ({ titles, className }: { titles: readonly string[]; className: string }) => (
  <div role="row" className={mergeClasses(className, 'h-7 border-b border-border-subtle')}>
    {titles.map((title) => (
      <span key={title} role="columnheader" className="text-xs font-medium text-muted-foreground">
        {title}
      </span>
    ))}
    <span role="columnheader" className="sr-only">
      Actions
    </span>
  </div>
);
