declare module 'virtual:text-measure' {
  export class Metrics {
    /** The width of a plain letter. */
    ch: number;
    /** So many letters a tab is wide, and a line is indented. */
    tabSize: number;
    init(root: HTMLElement): void;
    remeasureCharacterWidth(): boolean;
    measureTextWidth(text: string): number;
    canvasMeasureTextWidth(text: string): number;
  }
  export function snapTextOffsetToUnicodeBoundary(text: string, offset: number): number;
  export function getUnicodeMeasurementOffsets(text: string): number[] | undefined;
  export function getExpandedAsciiTextColumns(text: string, tabSize: number): number;
}
