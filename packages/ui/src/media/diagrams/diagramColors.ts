/*
 * Reads the theme's colours for diagrams and translates them into the variables of the drawing
 * library. A diagram stands either on a card or on a pane, and its colours come from the page
 * theme around it if there is one, else from the window. Results are kept per ground and theme,
 * because `drawDiagram` files its drawings under the colours object itself: an equal but new
 * object would find none of them.
 */
import { use } from 'react';
import { type PageTheme, PageThemeContext } from '../../styling/pageTheme';
import { chartColors, isDarkTheme, mixColors, onceForTheme, readOpaqueColors, useThemeValue } from '../windowTheme';

/** The window's colours as diagrams need them: each opaque, or the words on it could not be read. */
export interface DiagramColors {
  isDark: boolean;
  /** What the diagram stands on. */
  ground: string;
  /** What its boxes are filled with. */
  box: string;
  /**
   * Fills what should stand out from the boxes: notes, finished tasks and secondary shapes.
   */
  raised: string;
  text: string;
  muted: string;
  edge: string;
  /**
   * Colours for data, in order. The first also marks tasks, the fifth critical tasks and the line
   * of today.
   */
  series: readonly string[];
}

/**
 * Which theme colour each ground is.
 */
const GROUNDS = { card: 'pane-raised', pane: 'background' } as const;
/** A raised card, or a pane. */
export type DiagramGround = keyof typeof GROUNDS;

/**
 * Boxes take the colour that the ground does not use: on a pane they are `pane-raised`, on a card
 * `background`, so they remain distinct from what is behind them. Without a page the window's own
 * theme decides.
 */
function readColors(ground: DiagramGround, page?: PageTheme): DiagramColors {
  const isDark = page ? page.scheme === 'dark' : isDarkTheme();
  const colors = readOpaqueColors(
    ['background', 'pane-raised', 'state-selected', 'foreground', 'text-muted-tinted', 'pane-hairline'],
    page,
  );
  return {
    isDark,
    ground: colors[GROUNDS[ground]],
    box: ground === 'pane' ? colors['pane-raised'] : colors.background,
    raised: colors['state-selected'],
    text: colors.foreground,
    muted: colors['text-muted-tinted'],
    edge: colors['pane-hairline'],
    series: chartColors(isDark),
  };
}

/** The colours of the window itself. */
export const diagramColorReaders = {
  card: onceForTheme(() => readColors('card')),
  pane: onceForTheme(() => readColors('pane')),
};
/**
 * Keyed weakly by the page's theme, so the colours can go when that theme does.
 */
const ofPages = { card: new WeakMap<PageTheme, DiagramColors>(), pane: new WeakMap<PageTheme, DiagramColors>() };

/** The colours for a diagram where it stands. */
export function useDiagramColors(ground: DiagramGround): DiagramColors {
  const page = use(PageThemeContext);
  // Read even when a page theme replaces it, since hooks must run in the same order at each
  // render.
  const colors = useThemeValue(diagramColorReaders[ground]);
  if (!page) return colors;
  const known = ofPages[ground].get(page) ?? readColors(ground, page);
  ofPages[ground].set(page, known);
  return known;
}

/**
 * Fills a fixed number of places by starting over at the end of the list: `slots(8, ['a', 'b',
 * 'c'])` gives a, b, c, a, b, c, a, b. The list must not be empty, or each place would be
 * undefined.
 */
const slots = <Value>(count: number, values: readonly Value[]): Value[] =>
  Array.from({ length: count }, (_, index) => values[index % values.length] as Value);

/** The drawing library's own names for colours. Those that are missing here it derives from the first ones. */
export function diagramThemeVariables(colors: DiagramColors): Record<string, unknown> {
  const { isDark, ground, box, raised, text, muted, edge, series } = colors;
  // Backgrounds for text in the colours of the series, mixed with the box colour at a different
  // ratio in dark and light themes.
  const tints = series.map((color) => mixColors(color, box, isDark ? 0.3 : 0.18));
  // The gaps skip the second to fourth colours. With fewer than five in the series, the text and
  // box colours step in.
  const [first = text, , , , fifth = text] = series;
  const [firstTint = box, , , , fifthTint = box] = tints;
  // The numbered scales have fixed lengths, so a shorter series repeats in them: with eight
  // colours, `pie9` is the same as `pie1`. `xyChart` takes its palette as one string joined by
  // commas, where the other palettes are arrays.
  return {
    darkMode: isDark,
    fontFamily: 'Inter Variable, Inter, sans-serif',
    fontSize: '13px',
    nodePaddingX: 14,
    nodePaddingY: 9,
    radius: 6,
    background: ground,
    primaryColor: box,
    primaryTextColor: text,
    primaryBorderColor: edge,
    secondaryColor: raised,
    secondaryTextColor: text,
    secondaryBorderColor: edge,
    tertiaryColor: raised,
    tertiaryTextColor: text,
    tertiaryBorderColor: edge,
    lineColor: muted,
    textColor: text,
    clusterBkg: ground,
    clusterBorder: edge,
    noteBkgColor: raised,
    noteTextColor: text,
    noteBorderColor: edge,
    rowOdd: box,
    rowEven: box,
    erMarkerFill: ground,
    cScale: slots(12, tints),
    cScaleInv: slots(12, series),
    cScaleLabel: slots(12, [text]),
    git: slots(8, series),
    gitInv: slots(8, [ground]),
    gitBranchLabel: slots(8, [isDark ? '#000000' : '#ffffff']),
    seriesColorArray: series,
    plotColorArray: series,
    ...Object.fromEntries(slots(12, series).map((color, index) => [`pie${index + 1}`, mixColors(color, box, 0.75)])),
    pieOpacity: '1',
    pieStrokeColor: ground,
    pieOuterStrokeColor: ground,
    sectionBkgColor: raised,
    sectionBkgColor2: raised,
    altSectionBkgColor: ground,
    gridColor: edge,
    taskBkgColor: firstTint,
    taskBorderColor: first,
    taskTextColor: text,
    taskTextOutsideColor: text,
    activeTaskBkgColor: mixColors(first, box, 0.4),
    activeTaskBorderColor: first,
    doneTaskBkgColor: raised,
    doneTaskBorderColor: edge,
    critBkgColor: fifthTint,
    critBorderColor: fifth,
    critTextColor: text,
    todayLineColor: fifth,
    packet: {
      startByteColor: muted,
      endByteColor: muted,
      labelColor: text,
      titleColor: text,
      blockStrokeColor: edge,
      blockFillColor: box,
    },
    quadrant1Fill: box,
    quadrant2Fill: box,
    quadrant3Fill: box,
    quadrant4Fill: box,
    quadrantPointFill: first,
    xyChart: { plotColorPalette: series.join(',') },
  };
}
