import type { WindowBounds } from '../DesktopShell';

/** The bounds, made small enough for the area and moved into it. */
export function fitInto(area: WindowBounds, { left, top, width, height }: WindowBounds): WindowBounds {
  const size = { width: Math.min(width, area.width), height: Math.min(height, area.height) };
  const within = (position: number, start: number, room: number) =>
    Math.round(Math.max(start, Math.min(position, start + room)));
  return {
    left: within(left, area.left, area.width - size.width),
    top: within(top, area.top, area.height - size.height),
    ...size,
  };
}
