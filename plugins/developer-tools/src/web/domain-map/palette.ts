/** The map keeps its own colours in light and dark: its ground is always the night. */
export const mapPalette = {
  background: '#0b1020',
  event: '#4cc9f0',
  state: '#f5a623',
  domain: '#b9c3ff',
  unprovided: '#4a5068',
  mainPlatform: '#2b3a67',
  windowPlatform: '#24564a',
  use: '#5eead4',
  contribution: '#a78bfa',
  pluginUse: '#ef4444',
  mirror: '#f5a8e0',
  point: '#ffd27a',
  plane: '#8090c0',
} as const;
