/*
 * Shows a model's capabilities as a pill of icons with a tooltip that spells them out. Both views
 * are drawn from the same list, so they agree in content and order.
 */
import { Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import type { CatalogModel } from '../../../contracts';
import { capabilitiesOf } from '../capabilities';

/** What a model can do, as icons whose names a tooltip tells. */
export function CapabilityBadges({ model }: { model: CatalogModel }) {
  const capabilities = capabilitiesOf(model);
  // Without capabilities the whole badge is left out, and with it the model type in the tooltip.
  if (capabilities.length === 0) return null;
  // The icons in the pill are hidden from screen readers, so this text in the label has to name
  // them.
  const labels = capabilities.map(({ label }) => label).join(', ');
  return (
    <Tooltip>
      <TooltipTrigger
        render={
          <span
            role="img"
            aria-label={`Model type: ${model.modelType}. Capabilities: ${labels}.`}
            className="on-tint inline-flex h-control-xs items-center gap-1.5 rounded-full bg-state-selected px-1.75 text-muted-foreground"
          />
        }
      >
        {capabilities.map(({ id, icon: Icon }) => (
          <Icon key={id} aria-hidden />
        ))}
      </TooltipTrigger>
      <TooltipContent>
        <div className="grid gap-1">
          <span className="font-medium">{model.modelType}</span>
          {capabilities.map(({ id, label, icon: Icon }) => (
            <span key={id} className="flex items-center gap-1.5">
              <Icon />
              {label}
            </span>
          ))}
        </div>
      </TooltipContent>
    </Tooltip>
  );
}
