/*
 * Shows a small information button for a model and, once pressed, a popover with its description,
 * its figures and a link to its page. `ModelInfoButton` owns the open state and mounts the details
 * only while open, so closed buttons work out no figures. It is made to sit inside a selectable
 * list row, so its clicks are stopped from reaching that row. The popover is anchored to the
 * button but pushed out past the selector's edge by a measured offset, and it closes when the list
 * scrolls.
 */
import { useSdk } from '@vorn/kernel/react';
import { openLink } from '@vorn/plugin-shell/contracts';
import { PRODUCT_WEB_HOST } from '@vorn/plugin-core/contracts';
import { Button, mergeClasses, Popover, PopoverContent, ProviderLogo } from '@vorn/ui';
import { ArrowUpRight, Info } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import type { CatalogModel } from '../../selection/modelCatalog';
import { headlineMetric, modelFacts, riskColor } from './modelFigures';
import { gatewayPublisherOf } from './modelList';

/**
 * The dot's colour and `aria-valuenow` use the exact value, while the text is rounded to one
 * decimal: 12.34 reads `12.3 / 100`, and 7 reads `7.0 / 100`.
 */
function RiskScoreMeter({ value }: { value: number }) {
  const score = value.toFixed(1);
  return (
    <span
      role="meter"
      aria-label="Risk score"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={value}
      aria-valuetext={`${score} out of 100. Lower is safer.`}
      className="flex items-center gap-1.5 font-medium tabular-nums"
    >
      <span className={mergeClasses('size-2 rounded-full', riskColor(value))} />
      <span>
        {score} <span className="text-xs font-normal text-muted-foreground">/ 100</span>
      </span>
    </span>
  );
}

/**
 * Copes with a model that has no `details`: the description falls back to the model's own and then
 * to a fixed sentence, also when a text is empty, and a note takes the place of the metrics. The
 * risk score is compared with undefined, so a score of 0 is still shown.
 */
function ModelDetails({ model }: { model: CatalogModel }) {
  const sdk = useSdk();
  const { details } = model;
  const publisher = gatewayPublisherOf(model);
  // Where the publisher is undefined or `other`, the provider's logo stands in for it.
  const logo = publisher === undefined || publisher === 'other' ? model.providerID : publisher;
  const metric = details && headlineMetric(details);
  const facts = modelFacts(model);
  const slug = details?.modelPageSlug;
  // The button that calls this is drawn only when `slug` is set and not empty, so the address
  // never ends in `undefined`.
  const openPage = () => void openLink(sdk, `${PRODUCT_WEB_HOST}/models/${slug}`);
  return (
    <div className="on-tint grid gap-3 text-sm">
      <div>
        <div className="flex items-center gap-2 font-medium">
          <span data-qa-id={`vorn-model-info-logo-${model.id}`} data-provider={logo} className="flex">
            <ProviderLogo
              provider={logo}
              variant="color"
              size={14}
              fallback={<ProviderLogo provider="vorn" variant="color" size={14} fallbackLabel="Vorn" />}
            />
          </span>
          {model.name}
        </div>
        <p className="mt-1 text-xs text-muted-foreground">
          {details?.description || model.description || 'Model details are unavailable.'}
        </p>
      </div>
      {metric && (
        <div className="flex justify-between">
          {metric.label}
          <span className="font-medium tabular-nums">{metric.value}</span>
        </div>
      )}
      {!details && <p className="text-xs text-muted-foreground">Detailed metrics are unavailable.</p>}
      {details?.enkryptRiskScore !== undefined && (
        <div className="flex items-start justify-between">
          <div>
            Risk score
            <div className="text-xs text-muted-foreground">Lower is safer</div>
          </div>
          <RiskScoreMeter value={details.enkryptRiskScore} />
        </div>
      )}
      {facts.length > 0 && (
        <dl className="grid grid-cols-2 gap-x-4 gap-y-2.5 border-t border-border-subtle pt-3 tabular-nums">
          {facts.map(([label, value]) => (
            <div key={label}>
              <dt className="text-xs text-muted-foreground">{label}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      )}
      {slug && (
        <Button variant="link" size="sm" className="h-auto justify-self-end p-0 text-xs" onClick={openPage}>
          View on Vorn <ArrowUpRight className="size-3" />
        </Button>
      )}
    </div>
  );
}

/** Beside the whole selector, so that the list stays in view. */
function besideList(button: HTMLElement | null, side: string): number {
  const list = button?.closest('[data-slot=command]');
  // Without a surrounding selector, or when the popover lands above or below, there is no side
  // edge to clear and a plain gap of 10 pixels serves.
  if (!button || !list || !['left', 'right'].includes(side)) return 10;
  const [around, own] = [list.getBoundingClientRect(), button.getBoundingClientRect()];
  // The offset counts from the button, so the way from the button's edge to the selector's edge is
  // added to a gap of 6. With the selector's right edge at 500 and the button's at 460 this gives
  // 6 + 40 = 46, which puts the popover 6 pixels outside the selector.
  return 6 + (side === 'right' ? around.right - own.right : own.left - around.left);
}

/** What the gateway knows of one of its models. A list has hundreds of these, so the popover is made when it opens. */
export function ModelInfoButton({ model, className }: { model: CatalogModel; className?: string }) {
  const [open, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  // Listens only while open; the cleanup takes the listener away on closing and on unmounting.
  // Scrolling moves the button that the popover is anchored to, so the popover closes and does not
  // travel along with it.
  useEffect(() => {
    const list = button.current?.closest('[data-slot=command-list]');
    if (!open || !list) return undefined;
    const close = () => setOpen(false);
    list.addEventListener('scroll', close);
    return () => list.removeEventListener('scroll', close);
  }, [open]);
  return (
    <>
      <Button
        ref={button}
        variant="ghost"
        size="icon-xs"
        aria-label={`Information about ${model.name}`}
        aria-haspopup="dialog"
        aria-expanded={open}
        data-qa-id={`vorn-model-info-${model.id}`}
        className={mergeClasses(className, open && 'bg-state-selected-strong opacity-100')}
        onClick={(event) => {
          // Otherwise the click would go on to the row and count as choosing the model.
          event.stopPropagation();
          // Works as a toggle only because `onOpenChange` below ignores events from this button:
          // were the press to close the popover first, the click would find `open` false and open
          // it again.
          setOpen(!open);
        }}
      >
        <Info />
      </Button>
      {open && (
        <Popover
          open
          onOpenChange={(_isOpen, { event }) => {
            // The button closes it itself.
            if (!button.current?.contains(event.target as Node)) setOpen(false);
          }}
        >
          <PopoverContent
            anchor={button}
            side="right"
            align="center"
            sideOffset={({ side }) => besideList(button.current, side)}
            finalFocus={button}
            aria-label={model.name}
            data-qa-id={`vorn-model-info-popover-${model.id}`}
            className="max-h-[calc(100dvh-2rem)] w-80 max-w-(--available-width) overflow-y-auto p-3.5"
            // What happens in here is no choice of the row, which React takes for its parent.
            onClick={(event) => event.stopPropagation()}
            onPointerMove={(event) => event.stopPropagation()}
          >
            <ModelDetails model={model} />
          </PopoverContent>
        </Popover>
      )}
    </>
  );
}
