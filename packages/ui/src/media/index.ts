// Diagrams and the viewer for media. The library that draws diagrams comes with the first one.
export { diagramLabel } from './diagrams/diagramLabel';
export { DiagramSource, MermaidDiagram } from './diagrams/MermaidDiagram';
export type { DiagramStatus } from './diagrams/MermaidDiagram';
export { mermaidMarkdownComponents } from './diagrams/mermaidMarkdown';
export { interfaceFontRule } from './interfaceFont';
export { ImageUnavailable } from './viewer/ImageUnavailable';
export { MediaLightboxDialog, MediaViewer } from './viewer/MediaViewer';
export { pictureGround } from './viewer/pictureGround';
export { mediaItemTitle } from './viewer/viewerItems';
export type { ViewerItem } from './viewer/viewerItems';
export { chartColors, isDarkTheme, onceForTheme, useThemeValue } from './windowTheme';
