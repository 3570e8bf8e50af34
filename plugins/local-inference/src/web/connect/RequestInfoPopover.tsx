/*
 * Lists example requests in a popover, each folded until it is opened. The examples come ready
 * made from buildRequestExamples, in one version to show and one to copy. A field gets the text to
 * show and a callback that already holds the text to copy, so the curl field never receives the
 * real key. One piece of state in the popover component remembers which field was copied last and
 * puts the tick there.
 */
import {
  Button,
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
  InputGroup,
  InputGroupAddon,
  InputGroupButton,
  InputGroupInput,
  InputGroupTextarea,
  Popover,
  PopoverContent,
  PopoverDescription,
  PopoverHeader,
  PopoverTitle,
  PopoverTrigger,
} from '@vorn/ui';
import { Check, ChevronRight, CodeXml, Copy } from 'lucide-react';
import { type ComponentType, useState } from 'react';
import type { ServerConnection } from '../../contracts';
import { buildRequestExamples } from './buildRequestExamples';

interface RequestInfoFieldProps {
  label: string;
  /**
   * For a command this is the masked version. What onCopy hands on may differ from it, so the
   * field must not copy its own value.
   */
  shown: string;
  isCopied: boolean;
  /**
   * Takes no text: the parent has bound the label and the text to copy.
   */
  onCopy: () => void;
  isCommand?: boolean;
}

function RequestInfoField({ label, shown, isCopied, onCopy, isCommand = false }: RequestInfoFieldProps) {
  // The two inputs have different prop types, so one element can stand for either only through a
  // loose type. The compiler therefore no longer checks the props given to Text below.
  const Text = (isCommand ? InputGroupTextarea : InputGroupInput) as ComponentType<Record<string, unknown>>;
  return (
    <div className="grid gap-1">
      <span className="text-xs text-muted-foreground">{isCommand ? 'curl' : 'URL'}</span>
      <InputGroup
        size={isCommand ? 'default' : 'sm'}
        className={isCommand ? 'items-start has-[>textarea]:flex-row' : undefined}
      >
        <Text
          readOnly
          aria-label={label}
          value={shown}
          className="min-w-0 font-mono text-xs"
          {...(isCommand && { rows: 3 })}
        />
        <InputGroupAddon align="inline-end" className={isCommand ? 'h-auto pt-0.75' : undefined}>
          <InputGroupButton size="icon-xs" aria-label={`Copy ${label}`} onClick={onCopy}>
            {isCopied ? <Check /> : <Copy />}
          </InputGroupButton>
        </InputGroupAddon>
      </InputGroup>
    </div>
  );
}

interface RequestInfoPopoverProps {
  /**
   * While undefined, the trigger is disabled and no examples are built.
   */
  connection: ServerConnection | undefined;
  /**
   * When undefined, buildRequestExamples puts its own placeholder in the commands.
   */
  modelId: string | undefined;
  onCopy: (text: string) => void;
}

/** Examples of requests. The key stands only in what is copied. */
export function RequestInfoPopover({ connection, modelId, onCopy }: RequestInfoPopoverProps) {
  // Holds the label of a field, such as 'List models URL', so the labels must differ from each
  // other. It lives outside the popover's content and is not lost when that closes.
  const [copied, setCopied] = useState<string>();
  // Copying a second field moves the tick there, since one label is held at a time.
  const copy = (label: string, text: string) => {
    onCopy(text);
    setCopied(label);
  };
  return (
    <Popover>
      <PopoverTrigger
        disabled={!connection}
        render={<Button variant="ghost" size="sm" aria-label="Request info" className="-mr-2.5 max-md:-mr-1" />}
      >
        <CodeXml data-icon="inline-start" />
        Request info
      </PopoverTrigger>
      <PopoverContent align="end" className="w-96 max-w-[calc(100vw-2rem)]">
        <PopoverHeader>
          <PopoverTitle>Request information</PopoverTitle>
          <PopoverDescription>
            Use these OpenAI-compatible endpoints to send requests from outside the app.
          </PopoverDescription>
        </PopoverHeader>
        <div className="mt-2 grid divide-y divide-border-subtle">
          {connection &&
            buildRequestExamples(connection, modelId).map(({ id, label, method, url, command, shownCommand }) => (
              <Collapsible key={id}>
                <CollapsibleTrigger className="group flex w-full items-center gap-2 rounded-sm py-2 text-left outline-hidden focus-visible:ring-3 focus-visible:ring-ring/34">
                  <ChevronRight className="flex-none text-muted-foreground transition-[rotate] group-aria-expanded:rotate-90" />
                  <span className="flex-1">{label}</span>
                  <span className="font-mono text-2xs text-muted-foreground">
                    {method} {new URL(url).pathname}
                  </span>
                </CollapsibleTrigger>
                <CollapsibleContent>
                  <div className="grid gap-2 pb-3">
                    <RequestInfoField
                      label={`${label} URL`}
                      shown={url}
                      isCopied={copied === `${label} URL`}
                      onCopy={() => copy(`${label} URL`, url)}
                    />
                    <RequestInfoField
                      isCommand
                      label={`${label} curl`}
                      shown={shownCommand}
                      isCopied={copied === `${label} curl`}
                      onCopy={() => copy(`${label} curl`, command)}
                    />
                  </div>
                </CollapsibleContent>
              </Collapsible>
            ))}
        </div>
      </PopoverContent>
    </Popover>
  );
}
