/*
 * Saves a drawn diagram as an SVG or a PNG file. Both ways share one export step, which gives the
 * drawing a ground and the interface's font; the PNG is then painted from that same text. A
 * failure at any step ends in a toast.
 */
import { Download } from 'lucide-react';
import { Button } from '../../button/Button';
import { toast } from '../../display/Toaster';
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '../../menus/DropdownMenu';
import { diagramColorReaders } from '../diagrams/diagramColors';
import { interfaceFontRule } from '../interfaceFont';
import { downloadBlob, fileSlug, fileTimestamp } from './downloads';
import { prepareSvgForExport, rasterizeSvg } from './exportSvg';

async function download(label: string, drawing: SVGSVGElement, ending: 'svg' | 'png'): Promise<void> {
  // The font is awaited before the drawing is copied. If it cannot be had, its rule is empty and
  // the export goes on without it.
  const { text, size } = prepareSvgForExport(drawing, {
    background: diagramColorReaders.pane().ground,
    styles: await interfaceFontRule(),
  });
  const blob = ending === 'svg' ? new Blob([text], { type: 'image/svg+xml' }) : await rasterizeSvg(text, size);
  // A label without a Latin letter or digit gives a name that begins with diagram.
  downloadBlob(blob, `${fileSlug(label, 'diagram')}-${fileTimestamp(new Date())}.${ending}`);
}

export function DiagramDownloadMenu({ label, drawing }: { label: string; drawing: SVGSVGElement | undefined }) {
  const save = (ending: 'svg' | 'png') => {
    if (!drawing) return;
    // Nobody awaits the download, so a failure has to be caught here or it would go unhandled.
    download(label, drawing, ending).catch((error: unknown) => {
      console.error('Could not export the diagram', error);
      toast.error('Could not export the diagram');
    });
  };
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <Button
            variant="ghost"
            size="icon-xs"
            aria-label="Download"
            data-qa-id="media-lightbox-download"
            disabled={!drawing}
          />
        }
      >
        <Download />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem data-qa-id="media-lightbox-download-svg" onClick={() => save('svg')}>
          Download SVG
        </DropdownMenuItem>
        <DropdownMenuItem data-qa-id="media-lightbox-download-png" onClick={() => save('png')}>
          Download PNG
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
