import type { FrameCamera } from '../core/frame/FrameRecord';
import { pendingLazyLoads } from '../core/lazyModule';
import { invertMat4, Mat4, orthographicMat4, perspectiveMat4 } from '../core/math';
import { WebGLRenderer, type RendererOptions, type RenderOptions } from '../core/renderer/WebGLRenderer';
import { Node, Scene, type NodeOptions, type SceneOptions } from '../core/scene';

/** A camera that looks along −Z. `height` is what it sees of the world from top to bottom, near and far alike. */
class PlainCamera extends Node implements FrameCamera {
  near = 0.1;
  far = 100;
  aspect = 1;
  constructor(
    options: NodeOptions,
    readonly height: number | null,
  ) {
    super(options);
  }
  get projectionMatrix(): Mat4 {
    const { near, far, aspect, height } = this;
    if (height === null) return perspectiveMat4(new Mat4(), Math.PI / 2, aspect, near, far);
    const half = height / 2;
    return orthographicMat4(new Mat4(), -half * aspect, half * aspect, -half, half, near, far);
  }
  get viewMatrix(): Mat4 {
    const view = new Mat4();
    invertMat4(view, this.worldMatrix);
    return view;
  }
}

/** Ten units in front of the middle; two units fill the picture. */
export function flatCamera(options: NodeOptions = {}, height = 2): FrameCamera {
  return new PlainCamera({ position: [0, 0, 10], ...options }, height);
}
/** Sees a right angle. */
export function wideCamera(options: NodeOptions = {}): FrameCamera {
  return new PlainCamera({ position: [0, 0, 10], ...options }, null);
}

export interface Picture {
  renderer: WebGLRenderer;
  scene: Scene;
  /** Draws, and gives the colour at a place from the left and the top. */
  draw: (options?: RenderOptions) => (x: number, y: number) => [number, number, number, number];
}

const open = new Set<() => void>();

/** A small canvas with a scene. `closePictures` gives its context back: a page has few of them. */
export function openPicture(
  children: readonly Node[],
  {
    size = 32,
    camera = flatCamera(),
    scene: sceneOptions,
    ...options
  }: Partial<RendererOptions> & { size?: number; camera?: FrameCamera; scene?: SceneOptions } = {},
): Picture {
  const canvas = document.createElement('canvas');
  const renderer = new WebGLRenderer({ canvas, antialias: false, toneMapping: 'none', ...options });
  // The size counts pixels, whatever the ratio.
  canvas.width = size;
  canvas.height = size;
  const scene = new Scene({ ...sceneOptions, children });
  open.add(() => renderer.dispose(scene));
  const draw = (drawOptions: RenderOptions = {}) => {
    renderer.render(scene, camera, { wait: true, ...drawOptions });
    // In the same task: later the picture is gone from the canvas.
    const { gl } = renderer;
    const pixels = new Uint8Array(size * size * 4);
    gl.readPixels(0, 0, size, size, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
    return (x: number, y: number) => {
      const start = ((size - 1 - y) * size + x) * 4;
      return Array.from(pixels.subarray(start, start + 4)) as [number, number, number, number];
    };
  };
  return { renderer, scene, draw };
}

/** The first pictures fetch the modules that they need; this is one with all of them. */
export async function drawWhole({ draw }: Picture): Promise<ReturnType<Picture['draw']>> {
  for (let i = 0; i < 3; i++) {
    draw();
    await pendingLazyLoads();
  }
  return draw();
}

export function closePictures(): void {
  for (const close of open) close();
  open.clear();
}
