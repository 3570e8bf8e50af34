/*
 * Draws the actions that are contributed to one slot of the composer. `ComposerActionSlot` filters
 * the contributions by slot and hands each one that fits to `ActionView`, which picks a button, a
 * menu, a popover or the plugin's own component by the kind of the implementation. An action
 * without an implementation is drawn only when its metadata names a command.
 */
import type { ContributionOf } from '@vorn/kernel';
import { ContributionView, useContributions, useKernel } from '@vorn/kernel/react';
import { type ComposerActionImplementation, composerActionPoint } from '@vorn/plugin-chat/contracts';
import { useEffect } from 'react';
import { ActionButton } from './actions/ActionButton';
import { ActionMenu } from './actions/ActionMenu';
import { ActionPopover } from './actions/ActionPopover';
import { useComposerContext, useOptionalComposerPlace } from '../common/composerContext';

type ComposerAction = ContributionOf<typeof composerActionPoint>;
type Slot = ComposerAction['metadata']['slot'];

function KindMismatch({ action, kind }: { action: ComposerAction; kind: string }) {
  const { key, metadata } = action;
  // Warning from an effect rather than while drawing keeps it to one message for the same key and
  // kinds, however often the composer is drawn again.
  useEffect(
    () => console.warn(`[vorn.chat] ${key} is declared a ${metadata.kind} but implemented as a ${kind}.`),
    [key, metadata.kind, kind],
  );
  return null;
}

const reportFailure = (error: unknown) => console.error('[vorn.chat] A composer action failed', error);

/** An action describes itself; how it looks is decided here, so that all actions look alike. */
function ActionView({
  action,
  implementation,
}: {
  action: ComposerAction;
  implementation: ComposerActionImplementation;
}) {
  const context = useComposerContext();
  const { commands } = useKernel();
  const { kind, title, command } = action.metadata;
  if (implementation.kind !== kind) return <KindMismatch action={action} kind={implementation.kind} />;
  const { id } = action;
  switch (implementation.kind) {
    case 'action': {
      const { Button, run } = implementation;
      // An implementation's own `run` goes before the command of the metadata. With neither, a
      // press does nothing.
      const runOwn = () => {
        if (run) run(context);
        else if (command !== undefined) commands.execute(command, context).catch(reportFailure);
      };
      if (!Button) return <ActionButton {...{ id, title }} description={{}} run={runOwn} />;
      // The `Button` component works out the description and passes it to its child function. A
      // `run` in that description goes before `runOwn`.
      return (
        <Button context={context}>
          {(description) => <ActionButton {...{ id, title, description }} run={description.run ?? runOwn} />}
        </Button>
      );
    }
    case 'menu':
      return (
        <implementation.Menu context={context}>
          {(description) => <ActionMenu {...{ id, title, description }} />}
        </implementation.Menu>
      );
    case 'popover': {
      const { Trigger, Content } = implementation;
      if (!Trigger) return <ActionPopover {...{ id, title, Content }} description={{}} />;
      return (
        <Trigger context={context}>
          {(description) => <ActionPopover {...{ id, title, Content, description }} />}
        </Trigger>
      );
    }
    case 'view':
      return <implementation.Component {...context} />;
  }
}

const COMMAND_ONLY: ComposerActionImplementation = { kind: 'action' };

/**
 * Declared outside the component, so that `ContributionView` gets the same function with every
 * draw.
 */
const selectView = () => ActionView;

/** The actions that plugins put into one place of the composer. */
export function ComposerActionSlot({ slot }: { slot: Slot }) {
  const actions = useContributions(composerActionPoint);
  // Without a composer place no action is drawn, but the wrapper stays. `ComposerFooter` hides
  // itself by finding this wrapper empty, so nothing else may be put into it.
  const hasPlace = useOptionalComposerPlace() !== undefined;
  return (
    <div data-slot={`composer-${slot === 'draft-footer' ? 'draft' : slot}-actions`} className="contents">
      {hasPlace &&
        actions.map((action) => {
          const { key, metadata, implementation } = action;
          if (metadata.slot !== slot) return null;
          if (implementation) {
            return (
              <ContributionView
                key={key}
                contribution={action}
                select={selectView}
                props={{ action, implementation }}
              />
            );
          }
          return metadata.command === undefined ? null : (
            <ActionView key={key} action={action} implementation={COMMAND_ONLY} />
          );
        })}
    </div>
  );
}
