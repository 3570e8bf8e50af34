/*
 * Tells the person that a chosen model or agent is gone and which one takes its place. Both
 * exported notes read their selection, return null when nothing was replaced, and otherwise fill
 * the shared ReplacedNote. Accepting sets the replacement that is already in use as the person's
 * own choice.
 */
import { useAuiEvent } from '@assistant-ui/react';
import { Button } from '@vorn/ui';
import type { ReactNode } from 'react';
import { useChatAgentSelection } from '../../selection/agentSelection';
import { titleCase } from '../../selection/agents';
import { useChatModelSelection } from '../../selection/modelSelection';
import { useLocalModelNames } from '../../selection/useLocalModelNames';
import { ComposerShelf } from '../ComposerShelf';

interface ReplacedNoteProps {
  qaId: string;
  onAccept: () => void;
  children: ReactNode;
}

/** Above the composer, before the person's words go elsewhere than they had chosen. Who sends them has accepted it. */
function ReplacedNote({ qaId, onAccept, children }: ReplacedNoteProps) {
  // Sending runs the same handler as the OK button. The note listens just while it is mounted, so
  // a message sent without a note changes no selection.
  useAuiEvent({ scope: 'thread', event: 'composer.send' }, onAccept);
  return (
    <ComposerShelf role="status" data-qa-id={qaId} className="flex items-center gap-2 py-1 pr-1 pl-3">
      <span className="min-w-0 flex-1 wrap-break-word">{children}</span>
      <Button variant="ghost" size="xs" className="text-muted-foreground" onClick={onAccept}>
        OK
      </Button>
    </ComposerShelf>
  );
}

export function ReplacedModelNote() {
  const { replacedModel, model, name, setModel, isCatalogFetching } = useChatModelSelection();
  const withNames = useLocalModelNames();
  // While the catalog is being fetched, a model that is missing from it may yet turn up, so
  // nothing is said until then.
  if (!replacedModel || !model || isCatalogFetching) return null;
  return (
    <ReplacedNote qaId="vorn-composer-replaced-model" onAccept={() => setModel(model)}>
      The model {withNames(replacedModel.modelID)} is no longer available. Your next message goes to{' '}
      {name ?? model.modelID}.
    </ReplacedNote>
  );
}

export function ReplacedAgentNote() {
  const { agent, catalog, replacedAgent, setAgent } = useChatAgentSelection();
  // Compared with undefined and not by truth, so any name that is set, even an empty one, shows
  // the note.
  if (replacedAgent === undefined) return null;
  return (
    <ReplacedNote qaId="vorn-composer-replaced-agent" onAccept={() => setAgent(agent)}>
      The agent {titleCase(replacedAgent)} is no longer available. Your next message goes to{' '}
      {catalog?.find(({ name }) => name === agent)?.displayName ?? titleCase(agent)}.
    </ReplacedNote>
  );
}
