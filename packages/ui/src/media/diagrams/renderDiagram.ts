// The library behind this file is large: `drawDiagram` loads it with the first diagram.
import createSanitizer from 'dompurify';
import mermaid from 'mermaid';
import { type DiagramColors, diagramThemeVariables } from './diagramColors';
import { sanitizeDiagramSvgAttribute } from './sanitizeDiagramSvgAttribute';

const sanitizer = createSanitizer(window);
sanitizer.addHook('uponSanitizeAttribute', (element, attribute) => sanitizeDiagramSvgAttribute(element, attribute));

/** Lines pass behind the words that stand on them; the box of those words needs no border of its own. */
function refine(drawing: SVGSVGElement, { isDark }: DiagramColors): void {
  for (const box of drawing.querySelectorAll('.edgeLabel > rect')) box.removeAttribute('stroke');
  if (!isDark) return;
  // What darkens on white would be black on black.
  for (const element of drawing.querySelectorAll<SVGElement>('[style*="mix-blend-mode"]')) {
    element.style.mixBlendMode = 'screen';
  }
}

/** Draws a source. Every colour in the result is written out, so that it looks the same outside the window. */
export async function renderDiagram(id: string, code: string, colors: DiagramColors): Promise<SVGSVGElement> {
  const config = {
    theme: 'base' as const,
    darkMode: colors.isDark,
    output: { cssVariables: false },
    flowchart: { minNodeWidth: 40 },
    themeVariables: diagramThemeVariables(colors),
  };
  const { svg } = await mermaid.render(id, code, { config });
  const fragment = sanitizer.sanitize(svg, {
    USE_PROFILES: { svg: true, svgFilters: true },
    RETURN_DOM_FRAGMENT: true,
  });
  const drawing = fragment?.querySelector('svg');
  if (!drawing) throw new Error('Unable to render diagram.');
  refine(drawing, colors);
  return drawing;
}
