/*
 * Draws what lies over the picture: a legend of its shapes and colours, and a line of counts.
 * Small SVG swatches take their colours from mapPalette, so the legend follows a change of the
 * palette. Both exported components decide what to show from the model together with the display
 * switches, and neither keeps state.
 */
import { type ReactNode, useId } from 'react';
import type { DomainMapModel } from '../model/types';
import { mapPalette } from '../palette';

type Color = keyof typeof mapPalette;

/**
 * The gradient's centre lies up and to the left, which makes the flat circle look like a lit ball.
 * isFaint lowers all three opacities, as for mirrors.
 */
function Sphere({ color, isFaint = false }: { color: Color; isFaint?: boolean }) {
  // A gradient is referenced by an id that counts for the whole document. With a shared id, the
  // domain and mirror swatches would both take the colour of the first one.
  const id = useId();
  const [light, middle, edge] = isFaint ? [0.5, 0.6, 0.3] : [0.9, 1, 0.55];
  return (
    <svg aria-hidden width={14} height={14} viewBox="0 0 14 14">
      <radialGradient id={id} cx="35%" cy="30%" r="75%">
        <stop offset="0%" stopColor="#fff" stopOpacity={light} />
        <stop offset="45%" stopColor={mapPalette[color]} stopOpacity={middle} />
        <stop offset="100%" stopColor={mapPalette[color]} stopOpacity={edge} />
      </radialGradient>
      <circle cx={7} cy={7} r={6} fill={`url(#${id})`} />
    </svg>
  );
}

/**
 * isTurned makes a diamond by turning the square about (7, 7), the middle of the box. Half the
 * diagonal of a side of 9 is about 6.4, so the corners still fit within 14.
 */
const Square = ({ color, isTurned = false }: { color: Color; isTurned?: boolean }) => (
  <svg aria-hidden width={14} height={14} viewBox="0 0 14 14">
    <rect
      x={2.5}
      y={2.5}
      width={9}
      height={9}
      rx={isTurned ? 0 : 1.5}
      fill={mapPalette[color]}
      transform={isTurned ? 'rotate(45 7 7)' : undefined}
    />
  </svg>
);

interface LineProps {
  color: Color;
  width?: number;
  isDashed?: boolean;
  /** A light runs along it. */
  hasPulse?: boolean;
}

/**
 * The shaft stops at x = 27, where the arrowhead begins. The head takes its fill from the svg
 * element, while the shaft sets its own stroke. With a pulse the arrow is dimmed to 0.6, so the
 * two circles stand out from it.
 */
const Line = ({ color, width = 1.5, isDashed = false, hasPulse = false }: LineProps) => (
  <svg aria-hidden width={34} height={10} viewBox="0 0 34 10" fill={mapPalette[color]} stroke="none">
    <g opacity={hasPulse ? 0.6 : 0.9}>
      <path
        d="M1 5H27"
        stroke={mapPalette[color]}
        strokeWidth={width}
        strokeLinecap="round"
        strokeDasharray={isDashed ? '4 3' : undefined}
      />
      <path d="M27 2L33 5L27 8Z" />
    </g>
    {hasPulse && (
      <>
        <circle cx={15} cy={5} r={5} opacity={0.4} />
        <circle cx={15} cy={5} r={3} />
      </>
    )}
  </svg>
);

const Entry = ({ swatch, children }: { swatch: ReactNode; children: string }) => (
  <li className="flex items-center gap-1.5">
    {swatch}
    {children}
  </li>
);

/**
 * Shared by the legend and the counts, so one object can be spread into both. Each reads only a
 * part: the legend ignores showPlugins, the counts ignore showUses and showCopies.
 */
interface Switches {
  showDomains?: boolean;
  showPlugins?: boolean;
  showUses?: boolean;
  showCopies?: boolean;
  showFeeds?: boolean;
}

/** What the shapes and colours of the picture mean. Only what is in it stands there. */
export function DomainMapLegend({
  model,
  showDomains = true,
  showUses = false,
  showCopies = false,
  showFeeds = false,
}: Switches & { model: DomainMapModel }) {
  // Governs both the mirror entry and the copied line, so the line is not explained without the
  // sphere.
  const hasMirrors = showDomains && model.mirrors.length > 0;
  // Points need no switch of their own here: a model built without them has an empty list.
  const hasPoints = model.points.length > 0;
  return (
    <ul
      data-qa-id="domain-map-legend"
      className="flex flex-none flex-wrap gap-x-4 gap-y-0.5 px-3 pt-1 pb-2.5 text-xs text-[#c7cfee]"
    >
      {showDomains && <Entry swatch={<Sphere color="domain" />}>domain object</Entry>}
      {showDomains && model.contributions.length > 0 && (
        <Entry swatch={<Square color="contribution" />}>contribution</Entry>
      )}
      {hasMirrors && <Entry swatch={<Sphere color="mirror" isFaint />}>mirror in this window</Entry>}
      {hasMirrors && showCopies && <Entry swatch={<Line color="mirror" isDashed />}>copied</Entry>}
      {showDomains && showUses && (
        <>
          <Entry swatch={<Line color="use" />}>subscription</Entry>
          <Entry swatch={<Line color="pluginUse" />}>domain → plugin</Entry>
        </>
      )}
      {hasPoints && <Entry swatch={<Square color="point" isTurned />}>extension point</Entry>}
      {hasPoints && showFeeds && <Entry swatch={<Line color="point" width={1.2} />}>contributes</Entry>}
      {showDomains && (
        <>
          <Entry swatch={<Line color="event" hasPulse />}>event</Entry>
          <Entry swatch={<Line color="state" hasPulse />}>state change</Entry>
        </>
      )}
    </ul>
  );
}

/** How much there is in the picture. */
export function DomainMapCounts({
  model,
  showDomains = true,
  showPlugins = true,
  showFeeds = false,
}: Switches & { model: DomainMapModel }) {
  // The number of contributions comes from feeds, which hold one line per plugin and point, and
  // not from model.contributions, which lists contributions that listen to domain objects.
  const { domains, uses, plugins, points, feeds } = model;
  // Plugins and contributions are counted only while domain objects are hidden. With domains off,
  // plugins and feeds on, the line can read '12 plugins · 5 extension points · 9 contributions';
  // with domains on, the first and last give way to objects and subscriptions.
  const parts = [
    ...(showDomains ? [`${domains.length} domain objects`, `${uses.length} subscriptions`] : []),
    ...(!showDomains && showPlugins && plugins.length > 0 ? [`${plugins.length} plugins`] : []),
    ...(points.length > 0 ? [`${points.length} extension points`] : []),
    ...(points.length > 0 && !showDomains && showFeeds ? [`${feeds.length} contributions`] : []),
  ];
  return (
    <p
      data-qa-id="domain-map-counts"
      className="pointer-events-none min-w-0 flex-1 truncate text-xs text-[#9aa5cf] tabular-nums"
    >
      {parts.join(' · ') || 'Nothing shown'}
    </p>
  );
}
