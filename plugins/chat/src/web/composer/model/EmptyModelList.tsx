/*
 * Two messages for an empty model list, one for each reason it can be empty, each with a button as
 * the way out; neither holds state.
 */
import { Button } from '@vorn/ui';
import { MonitorSmartphone } from 'lucide-react';

/**
 * The button only calls `onAddModel`; what opens then is up to the caller.
 */
export const NoLocalModels = ({ onAddModel }: { onAddModel: () => void }) => (
  <div className="grid justify-items-center gap-1.5 px-6">
    <MonitorSmartphone className="size-5 text-muted-foreground" />
    <span className="font-medium text-foreground">Run AI on your device</span>
    <span className="text-xs text-muted-foreground">
      Private local inference that keeps your prompts, outputs, and data under your control.
    </span>
    <Button size="sm" variant="outline" className="mt-1.5" onClick={onAddModel}>
      Add a local model
    </Button>
  </div>
);

/**
 * The filters belong to the caller, so `onClear` has to reset them for models to appear again.
 */
export const NoFilteredModels = ({ onClear }: { onClear: () => void }) => (
  <div className="grid justify-items-center gap-2">
    No models match these filters.
    <Button size="sm" variant="outline" data-qa-id="vorn-model-filter-clear-empty" onClick={onClear}>
      Clear filters
    </Button>
  </div>
);
