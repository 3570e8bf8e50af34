/*
 * Shows samples of folding parts, a resizable pair of panels, a scroll area, text that can be
 * searched, and two very long lists. The width of the left panel is the one piece of state held
 * here; the accordion and the collapsible start from their defaults and look after themselves. The
 * long list and the long table hand over a count or an array plus a renderRow callback, so that
 * rows are built on request instead of all being written out as elements.
 */
import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../../button/Button';
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '../../display/Collapsible';
import { FindScope } from '../../find/FindScope';
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger } from '../../layout/Accordion';
import { ResizableHandle, ResizablePanel, ResizablePanelGroup } from '../../layout/Resizable';
import { ScrollArea } from '../../layout/ScrollArea';
import { TableCell, TableHead, TableRow } from '../../layout/Table';
import { VirtualList } from '../../lists/VirtualList';
import { VirtualTable } from '../../lists/VirtualTable';
import { Section } from '../Sheet';

/** Two panels and the line between them, which reports how far it was moved. */
function Panels() {
  // Width of the left panel in pixels. Each reported offset is added to the width of the current
  // render and kept between 96 and 320: from 180, an offset of 200 gives 380 and is cut to 320,
  // while -100 gives 80 and is raised to 96.
  const [width, setWidth] = useState(180);
  return (
    <div className="h-32 rounded-lg border">
      <ResizablePanelGroup>
        <div className="relative flex">
          <ResizablePanel width={width} className="p-3 text-muted-foreground tabular-nums">
            {width} px
          </ResizablePanel>
          <ResizableHandle
            ariaLabel="Resize panels"
            qaId="gallery-resize"
            onResize={(offset) => setWidth(Math.min(320, Math.max(96, width + offset)))}
          />
        </div>
        <ResizablePanel className="border-l p-3">Takes the rest</ResizablePanel>
      </ResizablePanelGroup>
    </div>
  );
}

/**
 * The accordion opens with the item whose value is listed in defaultValue, so "why" must match in
 * both places. The chevron turns through group-aria-expanded/fold, which needs the group/fold
 * class on the element that carries aria-expanded; that is why the class sits on the Button given
 * to the trigger.
 */
export const Folding = () => (
  <Section title="Folding and resizing">
    <Accordion defaultValue={['why']}>
      <AccordionItem value="why">
        <AccordionTrigger>Why does the agent ask?</AccordionTrigger>
        <AccordionContent>It may only read until you allow more.</AccordionContent>
      </AccordionItem>
      <AccordionItem value="where">
        <AccordionTrigger>Where do worktrees live?</AccordionTrigger>
        <AccordionContent>Beside the repository.</AccordionContent>
      </AccordionItem>
      <AccordionItem value="off" disabled>
        <AccordionTrigger>Not available</AccordionTrigger>
      </AccordionItem>
    </Accordion>
    <Collapsible>
      <CollapsibleTrigger render={<Button variant="ghost" size="sm" className="group/fold -ml-2.5" />}>
        <ChevronRight
          data-icon="inline-start"
          className="size-3 transition-[rotate] duration-150 group-aria-expanded/fold:rotate-90"
        />
        Details
      </CollapsibleTrigger>
      <CollapsibleContent>
        <p className="py-2 text-muted-foreground">Two files were written, one was read.</p>
      </CollapsibleContent>
    </Collapsible>
    <Panels />
    <ScrollArea className="h-28 rounded-lg border">
      <p className="p-3">{'A text that is longer than its box scrolls inside it. '.repeat(20)}</p>
    </ScrollArea>
  </Section>
);

/**
 * Repeats "the agent" three times, apart from case, so that a search has several matches to step
 * through.
 */
const sentence = 'The agent reads the schema, the agent writes the test, and the agent runs it.';

/**
 * The paragraph has tabIndex 0 because plain text takes no focus by itself, and the key press has
 * to start from inside the FindScope.
 */
export const Find = () => (
  <Section title="Find in pane">
    <FindScope qaPrefix="gallery-find" className="rounded-lg border p-3 pt-16">
      <p tabIndex={0} className="rounded-xs outline-hidden focus-visible:ring-3 focus-visible:ring-ring/34">
        {sentence} Select a word and press Ctrl+F.
      </p>
    </FindScope>
  </Section>
);

/**
 * Rows are numbered from zero but labelled from one, so index 99,999 reads "Commit 100,000". The
 * estimate of 30 pixels agrees with min-h-7.5 at a root font size of 16 pixels; change the two
 * together.
 */
export const LongList = () => (
  <Section title="A list of 100,000 rows">
    <VirtualList
      aria-label="Commits"
      tabIndex={0}
      count={100_000}
      estimateSize={() => 30}
      className="h-60 rounded-lg border"
      renderRow={(index) => (
        <div className="flex min-h-7.5 items-center px-3 tabular-nums">Commit {(index + 1).toLocaleString('en')}</div>
      )}
    />
  </Section>
);

/**
 * Built once when the module loads, so the table gets the same array on every render.
 */
const packages = Array.from({ length: 10_000 }, (_, index) => `package-${index + 1}`);

/**
 * The outer div has the fixed height and does the scrolling. The names double as row keys, which
 * works because the number makes each one unique. renderRow must spread place onto its TableRow,
 * since that is how the table hands its props to the row, and columns has to agree with the two
 * heads and two cells.
 */
export const LongTable = () => (
  <Section title="A table of 10,000 rows">
    <div className="h-60 overflow-y-auto rounded-lg border">
      <VirtualTable
        rows={packages}
        getKey={(name) => name}
        columns={2}
        aria-label="Packages"
        headClassName="bg-background"
        head={
          <>
            <TableHead>Package</TableHead>
            <TableHead>Version</TableHead>
          </>
        }
        renderRow={(name, place) => (
          <TableRow {...place}>
            <TableCell>{name}</TableCell>
            <TableCell className="text-muted-foreground tabular-nums">1.0</TableCell>
          </TableRow>
        )}
      />
    </div>
  </Section>
);
