/*
 * Lays out the button variants against their states, then sizes, icon buttons and groups. Hover,
 * pressed and focus are shown at rest through the classes of `forced`, which match the rules that
 * `addForcedStates` copies into the page. The component holds no state of its own, and its buttons
 * have no click handlers.
 */
import { ArrowUp, ChevronDown, GitCommitHorizontal, Plus } from 'lucide-react';
import { Fragment } from 'react';
import { Button } from '../../button/Button';
import { Skeleton } from '../../display/Skeleton';
import { Spinner } from '../../display/Spinner';
import { ToggleGroup, ToggleGroupItem } from '../../forms/ToggleGroup';
import { ButtonGroup, ButtonGroupSeparator } from '../../layout/ButtonGroup';
import { forced } from '../forcedStates';
import { Caption, Line, Section } from '../Sheet';

/**
 * Each entry gives one row of the table: a caption and five buttons. The `link` variant has no row
 * and appears once, further down.
 */
const variants = ['default', 'outline', 'secondary', 'ghost', 'destructive'] as const;
/**
 * Pairs such as `['pressed', 'is-hover is-active']`, in the order in which `forced` declares them.
 * That order has to agree with the headings Rest, Hover, Pressed and Focus, which are written out
 * separately; an entry added to `forced` also needs a heading and a grid column.
 */
const states = Object.entries(forced);

/**
 * A wide row has six cells: the caption, four forced states and the disabled button, which uses
 * the real property and no class. The empty first span fills the corner above the captions, so
 * that the headings start over the buttons. In a narrow window the grid becomes a wrapping flex
 * row: headings and corner disappear, and each caption takes the full width, which starts its
 * variant on a new line.
 */
export const Buttons = () => (
  <Section title="Buttons">
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2.5 sm:grid sm:grid-cols-[minmax(84px,auto)_repeat(5,auto)] sm:justify-items-start">
      <span className="max-sm:hidden" />
      {['Rest', 'Hover', 'Pressed', 'Focus', 'Disabled'].map((state) => (
        <span key={state} className="max-sm:hidden">
          <Caption>{state}</Caption>
        </span>
      ))}
      {variants.map((variant) => (
        <Fragment key={variant}>
          <span className="max-sm:w-full">
            <Caption>{variant}</Caption>
          </span>
          {states.map(([state, className]) => (
            <Button key={state} variant={variant} className={className}>
              Button
            </Button>
          ))}
          <Button variant={variant} disabled>
            Button
          </Button>
        </Fragment>
      ))}
    </div>
    <Line>
      <Button>Default</Button>
      <Button size="sm">Small</Button>
      <Button size="xs">Extra small</Button>
      {(['icon', 'icon-sm', 'icon-xs'] as const).map((size) => (
        <Button key={size} variant="outline" size={size} aria-label="Add">
          <Plus />
        </Button>
      ))}
      <Button variant="link">Text link</Button>
      <Button
        size="icon-sm"
        aria-label="Send message"
        className="rounded-full border-primary-brand-edge bg-primary-brand text-primary-brand-foreground hover:bg-primary-brand-hover"
      >
        <ArrowUp />
      </Button>
    </Line>
    <Line>
      <Button disabled>
        <Spinner data-icon="inline-start" className="size-3.5" />
        Saving…
      </Button>
      <ButtonGroup>
        <Button variant="outline">
          <GitCommitHorizontal data-icon="inline-start" />
          Commit
        </Button>
        <Button variant="outline" size="icon" aria-label="Options">
          <ChevronDown className="size-3.5" />
        </Button>
      </ButtonGroup>
      <ToggleGroup variant="outline" spacing={0} defaultValue={['unified']} aria-label="View">
        <ToggleGroupItem value="unified">Unified</ToggleGroupItem>
        <ToggleGroupItem value="split">Split</ToggleGroupItem>
      </ToggleGroup>
    </Line>
    <Line className="items-start">
      <ButtonGroup>
        <Button>Open</Button>
        <ButtonGroupSeparator />
        <Button size="icon" aria-label="Open in another program">
          <ChevronDown className="size-3.5" />
        </Button>
      </ButtonGroup>
      <ButtonGroup aria-label="Zoom">
        <ButtonGroup>
          <Button variant="outline">Fit</Button>
        </ButtonGroup>
        <ButtonGroup>
          <Button variant="outline">50 %</Button>
          <Button variant="outline">100 %</Button>
        </ButtonGroup>
      </ButtonGroup>
      <ButtonGroup orientation="vertical">
        <Button variant="outline">Above</Button>
        <Button variant="outline">Below</Button>
      </ButtonGroup>
      <Skeleton size="default">Not there yet</Skeleton>
    </Line>
  </Section>
);
