import { HemisphereLight, InstancedMesh, sphere, View, type Hit } from '@vorn/tovrel';
import { hasGraphicsCard } from '@vorn/ui/graphics-card';
import { routeActivity } from '../model/queries';
import type { DomainActivity, DomainMapModel } from '../model/types';
import { mapPalette } from '../palette';
import { describeDomainMapItem, type DomainMapDatum } from '../panel/describeDomainMapItem';
import { createMapNodes, RESTING_OPACITY, type MapLine, type MapNodes } from './createMapNodes';
import { DomainTrafficAnimator } from './DomainTrafficAnimator';
import { layoutDomainMap } from './layoutDomainMap';

export interface DomainMapSceneOptions {
  /** Null when a click selects nothing. */
  onSelect: (domainId: string | null) => void;
  labelClassName: string;
  planeLabelClassName: string;
  tooltipClassName: string;
}

const PULSES = 400;
const PADDING = 0.05;
const LIT_OPACITY = 0.9;
const SELECTED_OPACITY = 0.9;
const DIMMED_OPACITY = 0.05;
/** Radians per second. */
const ROTATION_SPEED = 0.15;
/** While somebody scrolls or types beside the map, the window's frames are theirs. */
const PAUSES = { wheel: 200, keydown: 1000 };
/** Where the processor draws, all else in the window waits for each picture. */
const SLOW_PICTURE_MS = 100;
/** So rarely where that holds the window up, and while a frame has the keyboard: nobody hears what is typed there. */
const RARE_PICTURE_MS = 1000;
/** A longer one of the window's frames was held up. */
const USUAL_FRAME_MS = 20;
/** The panel is still on its way to its full width when the map is first shown. */
const OPENING_TIME = 1000;
/** A flash gives a sphere its colour until it is weaker than this. */
const COLORED_FLASH = 0.35;

/** What decides whether the picture must be built anew. */
function signatureOf({ domains, plugins, contributions, uses, mirrors, points, feeds }: DomainMapModel): string {
  const keys = (items: readonly { key: string }[]) => items.map(({ key }) => key);
  return JSON.stringify([
    domains.map(({ id, provided }) => [id, provided]),
    keys(plugins),
    keys(contributions),
    uses.map(({ key, state, events }) => [key, state, events]),
    keys(mirrors),
    keys(points),
    keys(feeds),
  ]);
}

function datumOf(hit: Hit | null): DomainMapDatum | null {
  const datum = hit?.datum;
  return typeof datum === 'object' && datum !== null && 'kind' in datum ? (datum as DomainMapDatum) : null;
}
function domainOf(datum: DomainMapDatum | null): string | null {
  if (datum?.kind === 'domain') return datum.domain.id;
  return datum?.kind === 'mirror' ? datum.mirror.domainId : null;
}

/** The map as a picture: what there is, and the lights that run through it. */
export class DomainMapScene {
  readonly #view: View;
  readonly #traffic = new DomainTrafficAnimator({ capacity: PULSES });
  readonly #pulses: InstancedMesh;
  #model: DomainMapModel | null = null;
  #signature = '';
  #nodes: MapNodes | null = null;
  #framedAt: number | undefined;
  readonly #sizes = new ResizeObserver(() => {
    if (this.#framedAt !== undefined && performance.now() - this.#framedAt < OPENING_TIME) this.#frame();
  });
  readonly #hasGraphicsCard = hasGraphicsCard();
  #pausedUntil = 0;
  #pictureAt = 0;
  #nextPictureAt = 0;
  /** No picture is drawn in this frame, and the next one has more to show. */
  #isBehind = false;
  #flashing = new Set<string>();
  #selection: string | null = null;
  #paused = false;
  #switches = { showPlugins: true, onlyActive: false, showUses: false, showCopies: false, showFeeds: false };

  constructor(
    readonly canvas: HTMLCanvasElement,
    readonly options: DomainMapSceneOptions,
  ) {
    const isFast = this.#hasGraphicsCard;
    this.#view = new View({
      canvas,
      description: 'The running program in 3D: plugins, their domain objects, and what happens between them',
      orbit: true,
      keyboard: true,
      background: mapPalette.background,
      // A narrow panel shows the whole map too.
      framing: 'both',
      highlight: '#ffffff',
      // These are hardly seen, and would take most of the processor's time for a picture.
      bloom: isFast && { strength: 0.6, radius: 0.4, threshold: 0.6 },
      antialias: isFast,
      // Few pictures a second show less of a light on its way. They don't make the way longer.
      maxDelta: 1,
    });
    const { scene } = this.#view;
    // White, and from below too: things have the colours that the legend gives them.
    scene.add(new HemisphereLight({ sky: '#ffffff', ground: '#9c9ca8', intensity: 1.15 }));
    this.#pulses = scene.add(
      new InstancedMesh({
        geometry: sphere({ radius: 0.09, segments: 12, rings: 8 }),
        material: { unlit: true, blending: 'additive' },
        count: PULSES,
        pickable: false,
      }),
    );
    this.#pulses.count = 0;
    this.#view.tooltip((hit) => this.#describe(datumOf(hit)), { className: options.tooltipClassName });
    this.#view.on('click', (hit) => {
      const domainId = domainOf(datumOf(hit));
      this.select(domainId);
      options.onSelect(domainId);
    });
    this.#view.mayDraw = () => !this.#isBehind;
    this.#view.start((dt) => this.#animate(dt));
    this.#sizes.observe(canvas);
    for (const kind of ['wheel', 'keydown']) addEventListener(kind, this.#pause, { capture: true, passive: true });
  }

  readonly #pause = ({ target, type, timeStamp }: Event) => {
    if (target === this.canvas) return;
    this.#pausedUntil = Math.max(this.#pausedUntil, timeStamp + PAUSES[type as keyof typeof PAUSES]);
  };

  dispose(): void {
    this.#sizes.disconnect();
    for (const kind of ['wheel', 'keydown']) removeEventListener(kind, this.#pause, { capture: true });
    this.#view.dispose();
  }

  #describe(datum: DomainMapDatum | null) {
    return datum && this.#model ? describeDomainMapItem(this.#model, datum) : null;
  }

  show(model: DomainMapModel): void {
    this.#model = model;
    const signature = signatureOf(model);
    if (signature === this.#signature) return;
    this.#signature = signature;
    this.#build(model);
    if (this.#framedAt !== undefined || model.domains.length + model.plugins.length === 0) return;
    this.#framedAt = performance.now();
    this.#frame();
  }

  #frame(): void {
    this.#view.frame(this.#nodes?.content, { direction: [0.45, 0.3, 1], padding: PADDING });
  }

  #build(model: DomainMapModel): void {
    this.#nodes?.group.removeFromParent();
    this.#nodes?.group.dispose();
    this.#traffic.clear();
    this.#flashing.clear();
    this.#nodes = createMapNodes(model, layoutDomainMap(model), { ...this.options, isCoarse: !this.#hasGraphicsCard });
    this.#view.scene.add(this.#nodes.group);
    this.setShowPlugins(this.#switches.showPlugins);
    this.#updateLines();
  }

  select(domainId: string | null): void {
    this.#selection = domainId;
    this.#updateLines();
  }
  setOnlyActive(value: boolean): void {
    this.#switch('onlyActive', value);
  }
  setShowUses(value: boolean): void {
    this.#switch('showUses', value);
  }
  setShowCopies(value: boolean): void {
    this.#switch('showCopies', value);
  }
  setShowFeeds(value: boolean): void {
    this.#switch('showFeeds', value);
  }
  #switch(name: 'onlyActive' | 'showUses' | 'showCopies' | 'showFeeds', value: boolean): void {
    this.#switches[name] = value;
    this.#updateLines();
  }
  setShowPlugins(value: boolean): void {
    this.#switches.showPlugins = value;
    if (this.#nodes?.platforms) this.#nodes.platforms.visible = value;
  }
  setPaused(value: boolean): void {
    this.#paused = value;
    if (!value) return;
    this.#traffic.clear();
    this.#updateLines();
  }
  setAutoRotate(value: boolean): void {
    if (this.#view.controls) this.#view.controls.autoRotate = value && ROTATION_SPEED;
  }
  resetCamera(): void {
    this.#view.frame(this.#nodes?.content, { direction: 'perspective', padding: PADDING, duration: 0.6 });
  }

  /** Shows that something happened, and answers how many hear of it. */
  deliver(activity: DomainActivity): number {
    if (!this.#model) return 0;
    const { kind, domainId } = activity;
    const { direct, relayed, mirror } = routeActivity(this.#model, domainId, activity);
    const nodes = this.#nodes;
    if (!this.#paused && nodes?.spheres.has(domainId)) {
      const isDrawn = ({ key }: { key: string }) => nodes.curves.has(key);
      const way = mirror && isDrawn(mirror) ? [mirror] : [];
      this.#traffic.send(domainId, kind, [...direct.filter(isDrawn), ...way]);
      // The mirror hears of it when the light has come down to it, and passes it on.
      const after = this.#traffic.travelSeconds;
      for (const { key } of way) this.#traffic.send(key, kind, relayed.filter(isDrawn), { after });
    }
    return direct.length + relayed.length;
  }

  #updateLines(): void {
    const nodes = this.#nodes;
    if (!nodes) return;
    const selection = this.#selection !== null && nodes.spheres.has(this.#selection) ? this.#selection : null;
    const lit = this.#traffic.litLinks();
    for (const [key, line] of nodes.lines) {
      const light = lit.get(key);
      const glow = LIT_OPACITY * (light?.strength ?? 0);
      const opacity = Math.max(glow, this.#restingOpacity(line, selection));
      const { material } = line.lines;
      line.lines.visible = opacity > 0;
      material.opacity = opacity;
      material.color = light ? mapPalette[light.kind] : line.color;
    }
  }

  /** Lines that are switched off still light up while something runs along them. */
  #restingOpacity({ kind, involves }: MapLine, selection: string | null): number {
    const { showCopies, showFeeds, showUses, onlyActive } = this.#switches;
    const isInvolved = selection === null || involves.includes(selection);
    const isSelected = selection !== null && isInvolved;
    if (kind === 'mirror' && !showCopies) return 0;
    if (kind === 'feed' && !showFeeds) return 0;
    if (kind === 'use' && (onlyActive || !showUses) && !isSelected) return 0;
    if (selection === null) return RESTING_OPACITY;
    return isInvolved ? SELECTED_OPACITY : DIMMED_OPACITY;
  }

  #animate(dt: number): void {
    const wasBehind = this.#isBehind;
    const now = performance.now();
    // All else gets at least twice the time that a picture takes.
    const heldUp = Math.max(0, 1000 * dt - USUAL_FRAME_MS);
    this.#nextPictureAt = Math.min(this.#nextPictureAt + 2 * heldUp, this.#pictureAt + RARE_PICTURE_MS);
    this.#isBehind = now < Math.max(this.#pausedUntil, this.#nextPictureAt);
    this.#traffic.advance(dt);
    if (this.#isBehind) return;
    if (!this.#hasGraphicsCard) {
      const isInFrame = document.activeElement instanceof HTMLIFrameElement;
      this.#pictureAt = now;
      this.#nextPictureAt = now + (isInFrame ? RARE_PICTURE_MS : SLOW_PICTURE_MS);
    }
    if (this.#traffic.idle && !wasBehind && this.#pulses.count === 0 && this.#flashing.size === 0) return;
    this.#movePulses();
    this.#flash();
    this.#updateLines();
  }

  #movePulses(): void {
    let shown = 0;
    for (const { linkKey, kind, t } of this.#traffic.pulses()) {
      const curve = this.#nodes?.curves.get(linkKey);
      if (!curve) continue;
      const scale = 1 + 0.6 * Math.sin(Math.PI * t);
      this.#pulses.setInstance(shown++, { position: curve.at(t), scale, color: mapPalette[kind] });
    }
    // Those that are not drawn cost nothing. Without a graphics card all places for them would slow each picture.
    this.#pulses.count = shown;
  }

  #flash(): void {
    const flashes = new Map(this.#traffic.flashes().map((flash) => [flash.domainId, flash]));
    for (const key of new Set([...this.#flashing, ...flashes.keys()])) {
      const sphereOf = this.#nodes?.spheres.get(key);
      if (!sphereOf) continue;
      const { mesh, index, position, color } = sphereOf;
      const { strength = 0, kind = 'state' } = flashes.get(key) ?? {};
      const shown = strength > COLORED_FLASH ? mapPalette[kind] : color;
      mesh.setInstance(index, { position, scale: 1 + 0.7 * strength, color: shown });
    }
    this.#flashing = new Set(flashes.keys());
  }
}
