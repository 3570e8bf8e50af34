/*
 * Lays out the canvas, with its buttons, counts and legend, beside a resizable side holding the
 * Display and Activity tabs. The selected id is the one piece of local state; the controller, the
 * inspector and the activity feed all work with it. Layout choices such as side width, open tab
 * and visibility live in displayPreferences: handlers write there, and the preferences hook
 * supplies the values for rendering. If the controller reports a failure, a message covers the
 * picture while the side stays usable.
 */
import { Button, ResizableHandle, Tabs, TabsContent, TabsList, TabsTrigger } from '@vorn/ui';
import { PanelRight, RotateCcw } from 'lucide-react';
import { useRef, useState } from 'react';
import { DomainActivityFeed } from '../activity/DomainActivityFeed';
import { mapPalette } from '../palette';
import { DomainMapDisplaySettings } from './DomainMapDisplaySettings';
import { DomainMapInspector } from './DomainMapInspector';
import { DomainMapCounts, DomainMapLegend } from './DomainMapOverlays';
import { displayPreferences, useDomainMapPreferences } from './displayPreferences';
import { useDomainMapController } from './useDomainMapController';

/**
 * Wins over MIN_PICTURE_WIDTH in resize when a row is too narrow for both: a row of 400 leaves 160
 * for the side, and 220 is stored all the same.
 */
const MIN_SIDE_WIDTH = 220;
/**
 * Used by resize for the stored width and by the side's maxWidth for the width on screen. Both
 * need the same value, or a drag would start from a width other than the visible one.
 */
const MIN_PICTURE_WIDTH = 240;

/** The buttons lie on the night of the picture, in light themes too. */
const OVERLAY_BUTTON =
  'size-7 text-[#c7cfee] hover:bg-white/10 hover:text-white aria-pressed:bg-white/14 aria-pressed:text-white disabled:opacity-40';

/** The running program as a picture, with what happens in it beside. */
export function DomainMapPanel() {
  // Holds the id and not the node, because each rebuilt model brings new node objects and a kept
  // one would go stale.
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const preferences = useDomainMapPreferences();
  // The controller gets the id together with its setter, so it can change the selection as well as
  // follow it. The scene can be missing, which is why the reset button is disabled without it.
  const { canvasRef, scene, failure, model, entries, switches } = useDomainMapController(selectedId, setSelectedId);
  const { showLog, sideTab, logWidth } = preferences;
  // Undefined without a selection, and also when the chosen object has left the model, for example
  // because domain objects were switched off. The side then shows the hint and an unfiltered feed.
  // The id itself is not cleared here, so the details can return with the object.
  const selected = model.domains.find(({ id }) => id === selectedId);

  // Sits on the element that holds picture and side together, so its width is the whole space the
  // two have to share.
  const row = useRef<HTMLDivElement>(null);
  // Takes the horizontal offset of a drag, negative to the left. In a row of 1000 with a logWidth
  // of 300, an offset of -50 stores 350, while 200 would give 100 and is raised to 220.
  const resize = (offset: number) => {
    // The widest the side may become. Before the row is mounted its width counts as Infinity, so
    // no upper limit applies. A stored width of 900 in a row of 1000 is cut to 760 before the
    // offset is taken off, so a drag of 10 to the right gives 750 at once, without first using up
    // the hidden 140.
    const room = Math.max(MIN_SIDE_WIDTH, (row.current?.clientWidth ?? Infinity) - MIN_PICTURE_WIDTH);
    // To the left is wider. Every report of a drag counts from the width with which it began.
    const width = Math.min(logWidth, room) - offset;
    // Room is at least MIN_SIDE_WIDTH, so the two bounds cannot contradict each other. Rounding
    // keeps fractions of a pixel out of the preferences.
    displayPreferences.set({ logWidth: Math.round(Math.min(room, Math.max(MIN_SIDE_WIDTH, width))) });
  };

  // The row is a CSS container named map, so the layout follows the panel's width and not the
  // window's. Below 30rem the side moves under the picture; its width classes are marked important
  // because they have to beat the inline width and maxWidth, and the resize handle is hidden
  // there.
  return (
    <div data-qa-id="domain-map-panel" className="flex h-full min-h-0 flex-col">
      <div ref={row} className="@container/map min-h-0 flex-1">
        <div className="flex h-full @max-[30rem]/map:flex-col">
          <div
            className="relative flex min-h-70 min-w-0 flex-1 flex-col @max-[30rem]/map:min-h-0"
            style={{ background: mapPalette.background }}
          >
            {/* Labels are put beside the canvas, and must not cover what lies above this box. */}
            <div className="relative isolate min-h-0 flex-1 overflow-hidden">
              <canvas
                ref={canvasRef}
                data-qa-id="domain-map-canvas"
                className="absolute inset-0 size-full -outline-offset-2 outline-ring not-focus-visible:outline-hidden focus-visible:outline-2"
              />
            </div>
            {failure !== null && (
              <p
                data-qa-id="domain-map-unsupported"
                className="absolute inset-0 grid place-items-center px-10 text-center text-xs text-[#c7cfee]"
              >
                <span>
                  The 3D view needs WebGL 2, which isn&apos;t available here ({failure}). The live activity still runs.
                </span>
              </p>
            )}
            <div className="pointer-events-none absolute inset-x-3 top-1.5 flex items-center gap-1">
              <DomainMapCounts model={model} {...switches} />
              <Button
                size="icon-sm"
                variant="ghost"
                title="Reset camera"
                aria-label="Reset camera"
                data-qa-id="domain-map-reset"
                disabled={!scene}
                onClick={() => scene?.resetCamera()}
                className={`pointer-events-auto ${OVERLAY_BUTTON}`}
              >
                <RotateCcw />
              </Button>
              <Button
                size="icon-sm"
                variant="ghost"
                title={showLog ? 'Hide inspector' : 'Show inspector'}
                aria-label={showLog ? 'Hide inspector' : 'Show inspector'}
                aria-pressed={showLog}
                data-qa-id="domain-map-log-toggle"
                onClick={() => displayPreferences.set({ showLog: !showLog })}
                className={`pointer-events-auto ${OVERLAY_BUTTON}`}
              >
                <PanelRight />
              </Button>
            </div>
            <DomainMapLegend model={model} {...switches} />
          </div>
          {showLog && (
            <aside
              data-qa-id="domain-map-side"
              // Where there is no room beside the picture it stands below.
              className="relative flex min-h-0 flex-none flex-col border-l @max-[30rem]/map:h-1/2 @max-[30rem]/map:max-h-[calc(100%-15rem)] @max-[30rem]/map:w-full! @max-[30rem]/map:max-w-none! @max-[30rem]/map:border-t @max-[30rem]/map:border-l-0"
              style={{ width: logWidth, maxWidth: `calc(100% - ${MIN_PICTURE_WIDTH}px)` }}
            >
              <ResizableHandle
                ariaLabel="Resize inspector"
                qaId="domain-map-log-resize"
                onResize={resize}
                className="right-auto -left-1.5 @max-[30rem]/map:hidden"
              />
              <Tabs
                value={sideTab}
                onValueChange={(tab) => {
                  // The check narrows the reported value to the two tab names handled here;
                  // another value leaves the preference as it is.
                  if (tab === 'display' || tab === 'activity') displayPreferences.set({ sideTab: tab });
                }}
                className="flex min-h-0 flex-1 flex-col gap-0"
              >
                <TabsList
                  variant="line"
                  className="w-full flex-none justify-start border-b border-border-subtle px-2 py-1.25 data-[orientation=horizontal]:h-9"
                >
                  <TabsTrigger value="display" className="flex-none" data-qa-id="domain-map-tab-display">
                    Display
                  </TabsTrigger>
                  <TabsTrigger value="activity" className="flex-none" data-qa-id="domain-map-tab-activity">
                    Activity
                  </TabsTrigger>
                </TabsList>
                <TabsContent value="display" className="flex min-h-0 flex-1 flex-col">
                  <DomainMapDisplaySettings preferences={preferences} />
                </TabsContent>
                <TabsContent value="activity" className="flex min-h-0 flex-1 flex-col">
                  {selected ? (
                    <DomainMapInspector domain={selected} model={model} onClose={() => setSelectedId(null)} />
                  ) : (
                    <p
                      data-qa-id="domain-map-hint"
                      className="flex-none border-b border-border-subtle p-3 text-xs text-muted-foreground"
                    >
                      Drag to orbit, scroll to zoom. Click a domain object to inspect it; hover anything for details.
                    </p>
                  )}
                  <DomainActivityFeed entries={entries} filter={selected ? selected.id : null} onPick={setSelectedId} />
                </TabsContent>
              </Tabs>
            </aside>
          )}
        </div>
      </div>
    </div>
  );
}
