/*
 * Loads the scene's code on demand and ties one scene to the canvas that is mounted. The canvas
 * arrives through a state setter used as ref, which starts the effect; the effect imports, builds
 * and publishes the scene, and its cleanup disposes of it.
 */
import { messageOf } from '@vorn/kernel';
import { useEffect, useEffectEvent, useState } from 'react';
import type { DomainMapScene } from '../scene/DomainMapScene';

const LABELS = {
  labelClassName: 'text-xs font-medium text-white/95 [text-shadow:0_0_4px_#000,0_1px_2px_#000]',
  planeLabelClassName: 'text-xs font-semibold tracking-[0.12em] text-white/55 uppercase',
  tooltipClassName:
    'max-w-96 font-sans rounded-lg border bg-popover px-3 py-2 text-xs text-popover-foreground shadow-lg',
};

/**
 * The picture on a canvas, once its code has come. Without it the rest of the map goes on, and `failure` says what is
 * missing.
 */
export function useDomainMapScene(onSelect: (domainId: string | null) => void) {
  // State and not a ref object, so that mounting or exchanging the canvas renders again and runs
  // the effect.
  const [canvas, setCanvas] = useState<HTMLCanvasElement | null>(null);
  const [scene, setScene] = useState<DomainMapScene | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  // Calls the latest `onSelect` without being a dependency, so a new callback doesn't rebuild the
  // scene.
  const select = useEffectEvent(onSelect);
  useEffect(() => {
    if (!canvas) return undefined;
    let made: DomainMapScene | undefined;
    let isGone = false;
    const make = async () => {
      try {
        const { DomainMapScene: Scene } = await import('../scene/DomainMapScene');
        // The canvas may have gone during the import. A scene made now would miss the cleanup,
        // which has already run.
        if (isGone) return;
        made = new Scene(canvas, { ...LABELS, onSelect: (domainId) => select(domainId) });
        setScene(made);
      } catch (error) {
        if (!isGone) setFailure(messageOf(error));
      }
    };
    void make();
    return () => {
      isGone = true;
      // Still undefined if the import hasn't finished or has failed.
      made?.dispose();
      setScene(null);
      setFailure(null);
    };
  }, [canvas]);
  return { canvasRef: setCanvas, scene, failure };
}
