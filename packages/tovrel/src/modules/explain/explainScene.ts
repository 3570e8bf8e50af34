/*
 * Reports how the view draws, where its camera stands, what was drawn and how the scene's bounds
 * lie in the view, and names causes of an empty picture. Settings come from the live view, while
 * counts and the camera position used for distances come from the frame record. The scene line
 * sorts the items into four kinds and sums their instances or points. Most functions use say and
 * warn, but the causes of emptiness go to warnFirst.
 */
import type { DrawItem } from '../../core/frame/FrameRecord';
import { Box3 } from '../../core/math';
import type { Node } from '../../core/scene';
import { OrthographicCamera, PerspectiveCamera } from '../../view/camera/cameras';
import { notesOf } from '../notesOf';
import type { ViewFacts } from './explain';
import { countOf, percent, words, type Report } from './Report';

const DRAWS = { auto: 'when something changes', always: 'every frame', manual: 'only on view.render()' };
/**
 * A share of the view, not a percentage: a scene that spans 40 of 1000 pixels across, and no
 * larger part of the height, has 0.04 and is reported as too small.
 */
const SMALLEST_SHARE = 0.05;

export function explainView({ view }: ViewFacts, report: Report): void {
  const { width, height, renderer, renderMode, running } = view;
  const size = words`View ${width} x ${height} CSS px at pixel ratio ${renderer.pixelRatio}`;
  const loop = `loop ${running ? 'running' : 'stopped'}${renderer.shared ? '; shared WebGL context' : ''}`;
  report.say(`${size}; draws ${DRAWS[renderMode]}; ${loop}`);
}

export function explainCamera({ view: { camera } }: ViewFacts, report: Report): void {
  // Whatever is not orthographic is treated as perspective, so a third type of camera would need a
  // branch of its own here.
  const lens =
    camera instanceof OrthographicCamera
      ? words`orthographic, ${camera.height} units high`
      : words`perspective, fov ${(camera as PerspectiveCamera).fov}`;
  const aim = camera.target ? words` looking at ${camera.target}` : '';
  report.say(words`Camera: ${lens}, at ${camera.position}${aim}, near ${camera.near}, far ${camera.far}`);
}

const KINDS = ['mesh', 'instanced mesh', 'points', 'lines'] as const;
function kindOf({ node, instances }: DrawItem): (typeof KINDS)[number] {
  // Instances are asked about first, because drawMode alone would call instanced triangles a plain
  // mesh.
  if (instances) return 'instanced mesh';
  return node.drawMode === 'triangles' ? 'mesh' : node.drawMode;
}
function describeKind(kind: (typeof KINDS)[number], items: readonly DrawItem[]): string {
  const ofKind = items.filter((item) => kindOf(item) === kind);
  if (ofKind.length === 0) return '';
  // Adds up one number per item and groups digits the English way, so 12000 reads as 12,000 in any
  // locale.
  const sum = (partsOf: (item: DrawItem) => number) =>
    ofKind.reduce((total, item) => total + partsOf(item), 0).toLocaleString('en');
  // kindOf gives this kind only to items that have instances, which is what the non-null assertion
  // relies on.
  if (kind === 'instanced mesh')
    return `${ofKind.length} ${kind} (${sum(({ instances }) => instances!.count)} instances)`;
  if (kind === 'points') return `${ofKind.length} ${kind} (${sum(({ geometry }) => geometry.drawnVertices)} points)`;
  return `${ofKind.length} ${kind}`;
}

export function explainScene({ view: { scene }, frame, items }: ViewFacts, report: Report): void {
  const nodes: Node[] = [];
  scene.traverse((node) => nodes.push(node));
  const kinds = KINDS.map((kind) => describeKind(kind, items)).filter((text) => text !== '');
  const { drawn, culled } = frame.stats;
  const what = kinds.length > 0 ? ` - ${kinds.join(', ')}` : '';
  report.say(words`Scene: ${countOf(nodes.length, 'node')}; drew ${drawn}${what}; ${culled} outside the view`);
  // The first node that traverse hands over is skipped for notes, though it is part of the node
  // count above.
  for (const note of notesOf(nodes.slice(1), 'explain')) report.say(note);
}

export function explainBounds({ view, frame, items }: ViewFacts, report: Report): void {
  const { camera, scene } = view;
  const bounds = scene.boundsFrom(camera);
  // Without bounds there is no centre or distance to measure. explainEmptiness makes the same test
  // and reports the case.
  if (bounds.isEmpty()) return;
  const [center, radius] = [bounds.getCenter(), bounds.getRadius()];
  const distance = center.distanceTo(frame.camera.position);
  const onScreen = view.screenBounds();
  const across = onScreen && onScreen.width / view.width;
  // Without screen bounds the height is estimated from the bounding sphere: its diameter over the
  // height that the view has at that distance. Radius 1 where the view is 8 units high gives 0.25.
  const down = onScreen ? onScreen.height / view.height : (2 * radius) / camera.viewHeightAt(distance);
  const spans =
    across === null
      ? `about ${percent(down)} of the view's height (part of it is behind the camera)`
      : `on screen it spans ${percent(across)} of the view's width and ${percent(down)} of its height`;
  report.say(words`Bounds: ${bounds.min} to ${bounds.max}, centre ${center}, radius ${radius}; ${spans}`);

  // The larger side decides, so a long flat scene that fills the width is not called small. An
  // unknown width counts as 0 and leaves the decision to the height.
  const share = Math.max(across ?? 0, down);
  if (frame.stats.drawn > 0 && share < SMALLEST_SHARE) {
    report.warn(`the scene fills only ${percent(share)} of the view - call view.frame() to fit the camera to it`);
  }
  // Gathers triangles only, so a camera in the midst of points or lines does not raise the
  // warning.
  const solid = new Box3();
  for (const { node } of items) if (node.drawMode === 'triangles') node.expandBounds(solid);
  if (camera instanceof PerspectiveCamera && solid.containsPoint(frame.camera.position)) {
    report.warn("the camera is inside the solid objects' bounds - call view.frame() to step back");
  }
  const { far } = camera;
  // The sphere reaches from distance - radius to distance + radius. With distance 100 and radius
  // 20, a far of 70 misses all of it and a far of 110 cuts off its back. The stricter test has to
  // come first, since whatever passes it would pass the second too.
  if (distance - radius > far) {
    report.warn(words`the scene is beyond camera.far (${far}) - raise camera.far or call view.frame()`);
  } else if (distance + radius > far) {
    report.warn(words`the far side of the scene is beyond camera.far (${far}) and is cut off`);
  }
}

/** Why there may be nothing to see at all. */
export function explainEmptiness({ view, frame }: ViewFacts, report: Report): void {
  // This is the size that the page's layout gives the canvas, not the size of its drawing buffer.
  const { clientWidth: width, clientHeight: height } = view.canvas;
  if (width < 2 || height < 2) {
    report.warnFirst(words`the canvas is ${width} x ${height} - give it a size in the page (CSS width and height)`);
  }
  if (view.renderer.context.lost) {
    report.warnFirst('the WebGL context is lost - nothing draws until the browser restores it');
  }
  // The tests above can each add a warning of their own, but the two below exclude each other:
  // moving the camera is no help to a scene that has nothing to draw.
  const { drawn, culled } = frame.stats;
  if (view.scene.boundsFrom(view.camera).isEmpty()) {
    report.warnFirst('the scene has nothing to draw - add a Mesh, InstancedMesh, Points or Lines');
  } else if (drawn === 0 && culled > 0) {
    const outside = `${countOf(culled, 'object')} are outside the camera's view`;
    report.warnFirst(`nothing is in view: ${outside} - call view.frame() to fit the camera to the scene`);
  }
}
