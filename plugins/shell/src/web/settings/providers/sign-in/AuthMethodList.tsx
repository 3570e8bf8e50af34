/*
 * Shows a provider's sign-in methods as a column of buttons inside a dialog step and reports the
 * chosen one by its position. While pending is true, the method buttons, Back and Cancel are all
 * disabled, so no second choice can start.
 */
import type { AiProviderAuthMethod } from '@vorn/plugin-core/contracts';
import { Button } from '@vorn/ui';
import { ChevronRight, Globe, KeyRound, SquareTerminal } from 'lucide-react';
import type { ReactNode } from 'react';
import { BackButton, DialogStep } from '../DialogStep';

function iconOf({ type, label }: AiProviderAuthMethod) {
  if (type === 'api') return KeyRound;
  // The type does not tell a terminal login from a browser one, so the label decides, in any case
  // and at any position.
  return /headless|cli|device|terminal/i.test(label) ? SquareTerminal : Globe;
}

interface AuthMethodListProps {
  title: ReactNode;
  name: string;
  methods: readonly AiProviderAuthMethod[];
  pending: boolean;
  /**
   * Gets the position in methods, so a filtered or reordered list would shift the number that the
   * caller receives.
   */
  onChoose: (index: number) => void;
  onBack: () => void;
  onCancel: () => void;
}

export const AuthMethodList = ({ title, name, methods, pending, onChoose, onBack, onCancel }: AuthMethodListProps) => (
  <DialogStep
    title={title}
    description={`Select a login method for ${name}.`}
    footer={
      <>
        <BackButton disabled={pending} onClick={onBack} />
        <Button variant="outline" disabled={pending} onClick={onCancel}>
          Cancel
        </Button>
      </>
    }
  >
    <div className="grid gap-2">
      {methods.map((method, index) => {
        const Icon = iconOf(method);
        return (
          <Button
            key={index}
            variant="outline"
            disabled={pending}
            className="h-10 justify-start rounded-lg px-2.5"
            onClick={() => onChoose(index)}
          >
            <Icon className="text-muted-foreground" />
            <span className="truncate">{method.label || 'API key'}</span>
            <ChevronRight className="ml-auto size-3 text-muted-foreground" />
          </Button>
        );
      })}
    </div>
  </DialogStep>
);
