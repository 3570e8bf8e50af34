/*
 * Shows the details of one selected domain object: its owner and process, its description, who
 * listens to it, which events it declares and whether this window mirrors it. It keeps no state,
 * so each render follows the node and model passed in, and closing is left to the parent through
 * onClose.
 */
import { Button } from '@vorn/ui';
import { domainSubscriberLabels } from '../model/queries';
import type { DomainMapModel, DomainNode } from '../model/types';
import { mapPalette } from '../palette';

interface DomainMapInspectorProps {
  domain: DomainNode;
  /**
   * Has to be the model that the domain was taken from, since subscribers and mirror are looked up
   * in it by the domain's id.
   */
  model: DomainMapModel;
  onClose: () => void;
}

/**
 * The space before the closing tag separates the label from the text after it. JSX drops the line
 * break between the two, so without it they would touch.
 */
const Muted = ({ children }: { children: string }) => <span className="text-muted-foreground">{children} </span>;

/** All about the selected domain object. */
export function DomainMapInspector({ domain, model, onClose }: DomainMapInspectorProps) {
  const { id, owner, process, description, events } = domain;
  // Labels come without duplicates, so a listener present in both processes is named once. An
  // empty list leads to the sentence about no live subscribers.
  const subscribers = domainSubscriberLabels(model, id);
  return (
    <section
      data-qa-id="domain-map-selected"
      className="grid flex-none gap-2 border-b border-border-subtle p-3 text-xs"
    >
      <header className="flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <h3 title={id} className="truncate font-mono text-sm">
            {id}
          </h3>
          <p className="text-muted-foreground">
            Shipped by {owner}, lives in {process === 'main' ? 'main' : 'this window'}
          </p>
        </div>
        <Button size="sm" variant="ghost" data-qa-id="domain-map-deselect" onClick={onClose} className="-mt-1 -mr-1">
          Close
        </Button>
      </header>
      {description && <p>{description}</p>}
      <p data-qa-id="domain-map-selected-users" className="wrap-anywhere">
        {subscribers.length === 0 ? (
          <span className="text-muted-foreground">No live subscribers.</span>
        ) : (
          <>
            <Muted>Subscribers:</Muted>
            {subscribers.join(', ')}
          </>
        )}
      </p>
      <p className="wrap-anywhere">
        <Muted>Events:</Muted>
        {events.join(', ') || 'none'}
      </p>
      {model.mirrors.some(({ domainId }) => domainId === id) && (
        <p data-qa-id="domain-map-selected-mirror" className="flex gap-2">
          {/* The colour of the words would be too pale on a light ground. */}
          <span
            aria-hidden
            className="mt-1.5 size-1.75 flex-none rounded-full"
            style={{ background: mapPalette.mirror }}
          />
          <span>
            Mirrored into this window.
            <span className="text-muted-foreground">
              {" The window's kernel keeps a copy in step with main; method calls go back to main."}
            </span>
          </span>
        </p>
      )}
    </section>
  );
}
