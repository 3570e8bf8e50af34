/*
 * Flattens what a camera sees of a scene into one row of numbers and one row of texts, and
 * compares both with the rows of the call before. The walk goes from the camera to the scene and
 * down its nodes, and from drawables on to materials, textures and the scenes that render textures
 * show. Values are told apart by their position in the row alone, so the order of writing is part
 * of the comparison. Each call also makes its own state the one that the next call is compared
 * with: asked twice with nothing altered in between, it says no the second time, unless a NaN is
 * in the state.
 */
import { NUMBERS, type NumberKey } from '../core/materials/materialOptions';
import type { Geometry } from '../core/geometry';
import type { Numbers } from '../core/math';
import { Texture, type Color, type Material } from '../core/materials';
import {
  DirectionalLight,
  Drawable,
  HemisphereLight,
  InstancedMesh,
  Label,
  Light,
  Lines,
  Mesh,
  OrientedLight,
  RectAreaLight,
  type Node,
  type Scene,
} from '../core/scene';
import { isRenderTexture, type RenderTexture } from '../core/scene/renderTexture';
import { Camera, OrthographicCamera, PerspectiveCamera } from './camera/cameras';

const MATERIAL_NUMBERS = Object.keys(NUMBERS) as NumberKey[];
/**
 * The order sets each flag's bit in the packed number. A flag that is not listed here does not
 * make a picture count as changed.
 */
const MATERIAL_FLAGS = [
  'unlit',
  'flatShading',
  'doubleSided',
  'vertexColors',
  'depthWrite',
  'depthTest',
  'sizeAttenuation',
  'transparent',
  'fog',
  'thinWalled',
] as const;
const BLENDINGS = { normal: 0, additive: 1, multiply: 2 } as const;
const COLOR_KEYS = [
  'color',
  'emissive',
  'attenuationColor',
  'sheenColor',
  'specularColor',
  'translucencyColor',
] as const;

/**
 * Weak, so that having a number does not keep a removed node or texture in memory.
 */
const identities = new WeakMap<object, number>();
let lastIdentity = 0;
/** Another object is another number, for as long as the page lives. */
function identityOf(value: unknown): number {
  // Numbers given out start at 1, which leaves 0 for null and other values that are not objects.
  if (typeof value !== 'object' || value === null) return 0;
  const known = identities.get(value);
  if (known !== undefined) return known;
  lastIdentity += 1;
  identities.set(value, lastIdentity);
  return lastIdentity;
}

/** What stands for something that is not there. No two neighbours can be taken for each other. */
const ABSENT = -1;

/**
 * Tells whether a picture would differ from the last one. It compares states instead of listening to setters: a value
 * that is written again changes nothing. In the steady state it makes no objects.
 */
export class SceneChangeDetector {
  #numbers = new Float64Array(256);
  #lastNumbers = new Float64Array(256);
  #count = 0;
  /**
   * No count is ever -1, so the first call reports a change.
   */
  #lastCount = -1;
  #texts: string[] = [];
  #lastTexts: string[] = [];
  #time = 0;
  /**
   * Materials already written in this pass. One that many meshes share is written in full only
   * once.
   */
  readonly #materials = new Set<Material>();
  /** Those that are being written. */
  readonly #scenes = new Set<Scene>();

  changed(scene: Scene, camera: Camera, time = 0): boolean {
    this.#time = time;
    this.#count = 0;
    this.#texts.length = 0;
    this.#materials.clear();
    this.#writeCamera(camera);
    this.#writeScene(scene, camera);
    // Must come before the swap, which makes this state the last one.
    const changed = this.#differs();
    // The older row becomes the one to overwrite next time. Its leftovers do no harm, since only
    // the first #count entries are compared.
    [this.#numbers, this.#lastNumbers] = [this.#lastNumbers, this.#numbers];
    [this.#texts, this.#lastTexts] = [this.#lastTexts, this.#texts];
    this.#lastCount = this.#count;
    return changed;
  }

  #differs(): boolean {
    if (this.#count !== this.#lastCount || this.#texts.length !== this.#lastTexts.length) return true;
    // A NaN does not equal itself, so a state that holds one counts as changed in each call.
    for (let i = 0; i < this.#count; i++) if (this.#numbers[i] !== this.#lastNumbers[i]) return true;
    return this.#texts.some((text, i) => text !== this.#lastTexts[i]);
  }

  #add(value: number): void {
    // The 257th value makes 512 places out of 256. Both rows grow, so that after the swap the next
    // pass has the same room, and both keep their contents, which are still to be compared.
    if (this.#count === this.#numbers.length) {
      const grown = (old: Float64Array) => {
        const larger = new Float64Array(old.length * 2);
        larger.set(old);
        return larger;
      };
      this.#numbers = grown(this.#numbers);
      this.#lastNumbers = grown(this.#lastNumbers);
    }
    this.#numbers[this.#count++] = value;
  }
  #addAll(values: Numbers | null | undefined): void {
    if (!values) return this.#add(ABSENT);
    for (let i = 0; i < values.length; i++) this.#add(values[i]!);
  }

  #writeCamera(camera: Camera): void {
    // Another camera of the same kind with equal values still counts as a change.
    this.#add(identityOf(camera));
    this.#addAll(camera.position);
    this.#addAll(camera.quaternion);
    this.#addAll(camera.target);
    if (camera instanceof OrthographicCamera) this.#add(camera.height);
    if (camera instanceof PerspectiveCamera) {
      this.#add(camera.fov);
      this.#add(camera.aperture);
      this.#add(camera.focusDistance ?? ABSENT);
    }
    this.#add(camera.near);
    this.#add(camera.far);
    this.#add(camera.aspect);
  }

  #writeScene(scene: Scene, camera: Camera): void {
    this.#scenes.add(scene);
    this.#writePicture(scene.background);
    if (typeof scene.environment === 'string') this.#texts.push(scene.environment);
    else this.#writeTexture(scene.environment);
    this.#add(scene.environmentIntensity);
    this.#add(scene.backgroundBlur);
    const { fog } = scene;
    this.#addAll(fog?.color);
    if (fog) {
      this.#add(fog.density);
      this.#add(fog.near);
      this.#add(fog.far);
    }
    this.#writeNode(scene, camera);
    // Only scenes on the current path are held back. Elsewhere in the same pass the scene can be
    // written again, for another camera that may be shown other nodes.
    this.#scenes.delete(scene);
  }
  #writePicture(picture: Color | Texture | null): void {
    if (picture instanceof Texture) this.#writeTexture(picture);
    else this.#addAll(picture);
  }

  #writeNode(node: Node, camera: Camera): void {
    this.#add(identityOf(node));
    const shown = node.shownTo(camera);
    // Written before the return below, so hiding or showing a node is itself a change.
    this.#add(shown ? 1 : 0);
    // What happens below a hidden node is not seen.
    if (!shown) return;
    this.#add(identityOf(node.overlay));
    const { clip, outline, highlight } = node;
    if (clip) {
      this.#addAll(clip.normal);
      this.#add(clip.offset);
      this.#addAll(clip.cap);
    } else {
      this.#add(-2);
    }
    this.#add(node.pointerBits);
    // A colour writes its components, false writes -5 and a missing value -4, so switching a
    // highlight off differs from leaving it unset.
    if (highlight) this.#addAll(highlight);
    else this.#add(highlight === false ? -5 : -4);
    if (outline) {
      this.#addAll(outline.color);
      this.#add(outline.width);
      this.#add(outline.occlude ? 1 : 0);
    } else {
      this.#add(-3);
    }
    this.#addAll(node.position);
    this.#addAll(node.quaternion);
    this.#addAll(node.scale);
    // Without automatic updates the matrix need not follow from the three values above, so it is
    // compared itself.
    if (!node.matrixAutoUpdate) this.#addAll(node.matrix);
    if (node instanceof Drawable) this.#writeDrawable(node);
    else if (node instanceof Label) this.#writeLabel(node);
    else if (node instanceof Light) this.#writeLight(node);
    // The same nodes in the same order can hang together otherwise.
    this.#add(node.children.length);
    // A chain of A, B and C writes the child counts 1, 1, 0. A with both B and C below it writes
    // 2, 0, 0.
    for (const child of node.children) this.#writeNode(child, camera);
  }

  #writeDrawable(node: Drawable): void {
    const geometry: Geometry = node.geometry;
    this.#add(identityOf(geometry));
    // Stands for the contents, which are not read here: data altered in place is noticed only if
    // the version moves too.
    this.#add(geometry.version);
    this.#add(geometry.drawCount ?? ABSENT);
    this.#add(node.renderOrder);
    this.#add((node.castShadow ? 1 : 0) + (node.receiveShadow ? 2 : 0));
    this.#add(identityOf(node.data));
    if (node instanceof Lines) {
      this.#add(node.arrowBits);
      this.#add(node.arrowSize);
    } else if (node instanceof InstancedMesh) {
      this.#add(identityOf(node.labels));
      this.#add(node.count);
      this.#add(node.version);
    }
    if (node instanceof Mesh && node.morphWeights) this.#addAll(node.morphWeights);
    const { material } = node;
    // Comes before the early return, so that changing to a material that another mesh has already
    // written is still seen.
    this.#add(identityOf(material));
    if (this.#materials.has(material)) return;
    this.#materials.add(material);
    this.#writeMaterial(material);
  }

  #writeMaterial(material: Material): void {
    for (const key of COLOR_KEYS) this.#addAll(material[key]);
    for (const key of MATERIAL_NUMBERS) this.#add(material[key]);
    let flags = BLENDINGS[material.blending];
    // Each flag shifts the number up by one bit, which leaves the blending above all ten. Additive
    // blending with only fog on gives 1024 + 2 = 1026.
    for (const key of MATERIAL_FLAGS) flags = flags * 2 + (material[key] ? 1 : 0);
    this.#add(flags);
    for (const [slot, texture] of material.mapEntries) {
      // The slot's name is compared too, so moving a texture from one slot to another is a change.
      this.#texts.push(slot);
      this.#writeTexture(texture);
    }
    const { shader } = material;
    if (!shader) return;
    this.#add(identityOf(shader));
    for (const value of Object.values(shader.uniforms ?? {})) {
      if (value instanceof Texture) this.#writeTexture(value);
      else if (typeof value === 'number') this.#add(value);
      else this.#addAll(value as Numbers);
    }
    // Time counts only where the shader's code has uTime as a whole word; uTimeScale does not
    // match. Such a material differs whenever time has moved on, and others let the picture rest.
    if (/\buTime\b/.test(`${shader.vertex ?? ''} ${shader.fragment ?? ''} ${shader.lit ?? ''}`)) this.#add(this.#time);
  }

  #writeTexture(texture: Texture): void {
    this.#add(identityOf(texture));
    this.#add(texture.version);
    this.#addAll(texture.repeat);
    this.#add(texture.rotation);
    this.#addAll(texture.center);
    this.#addAll(texture.offset);
    this.#add(texture.uvSet);
    if (isRenderTexture(texture)) this.#writeRenderTexture(texture);
  }

  #writeRenderTexture({ width, height, update, camera, scene }: RenderTexture): void {
    this.#add(width);
    this.#add(height);
    this.#add(update === 'frame' ? -1 : update === 'manual' ? -2 : update);
    // The world matrix also shows movement of a parent, which the camera's own position and
    // quaternion do not.
    this.#addAll(camera.updateWorld().worldMatrix);
    if (!(camera instanceof Camera)) return;
    this.#writeCamera(camera);
    // A scene may show a picture of itself.
    if (scene && !this.#scenes.has(scene)) this.#writeScene(scene, camera);
  }

  #writeLabel(label: Label): void {
    // A missing edge still takes its place as an empty text, so each label adds five texts.
    this.#texts.push(label.text, label.className, label.place, label.overlap, label.edge ?? '');
    this.#add(identityOf(label.content));
    this.#addAll(label.offset);
    this.#add(label.priority);
    this.#add((label.occlude ? 1 : 0) + (label.leader ? 2 : 0));
    this.#add(label.minScale);
  }

  #writeLight(light: Light): void {
    this.#addAll(light.color);
    this.#add(light.intensity);
    if (light instanceof HemisphereLight) this.#addAll(light.ground);
    if (light instanceof OrientedLight) {
      this.#addAll(light.direction);
      this.#addAll(light.target);
    }
    // These checks are not exclusive: a directional light passes this one and the next.
    if (light instanceof DirectionalLight || light instanceof RectAreaLight) {
      this.#add((light.castShadow ? 1 : 0) + (light.caustics ? 2 : 0));
    }
    if (light instanceof DirectionalLight) {
      this.#add(light.shadowSoftness);
      this.#addAll(light.shadowBounds?.min);
      this.#addAll(light.shadowBounds?.max);
    }
    if (light instanceof RectAreaLight) {
      this.#add(light.width);
      this.#add(light.height);
    }
  }
}
