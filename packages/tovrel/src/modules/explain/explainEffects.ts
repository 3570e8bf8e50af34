/*
 * Writes the report's parts on render textures, screen effects, refinement and debug drawing. Each
 * exported function reads the view or the drawn frame, says at most one line, and warns where a
 * setting is on but cannot show. None of them changes the view.
 */
import { isRenderTexture, type RenderTexture } from '../../core/scene/renderTexture';
import { OrthographicCamera, PerspectiveCamera } from '../../view/camera/cameras';
import type { ViewFacts } from './explain';
import { countOf, words, type Report } from './Report';

function describeRenderTexture({ width, height, camera, update, scene }: RenderTexture): string {
  const lens = camera instanceof OrthographicCamera ? 'orthographic' : 'perspective';
  const named = { frame: 'each frame', manual: 'when asked (needsUpdate)' };
  // A number means an interval in frames, and the two words are looked up in the table.
  const drawn = typeof update === 'number' ? words`every ${update} frames` : named[update];
  return words`${width} x ${height} from a ${lens} camera, drawn ${drawn}${scene ? ' (its own scene)' : ''}`;
}

export function explainRenderTextures({ items }: ViewFacts, report: Report): void {
  const textures = items.flatMap(({ material }) => material.allTextures.map(([, texture]) => texture));
  // A texture shared by several materials is listed once, since the set compares by identity.
  const drawn = [...new Set(textures)].filter(isRenderTexture);
  if (drawn.length > 0) report.say(`Render textures: ${drawn.map(describeRenderTexture).join('; ')}`);
}

/** What is not set follows the scene. */
function describeSettings(settings: object): string {
  const entries = Object.entries(settings) as [string, number | null][];
  // Only null and undefined turn into "auto", so a strength of 0 is still shown as 0.
  return `(${entries.map(([key, value]) => words`${key} ${value ?? 'auto'}`).join(', ')})`;
}

export function explainEffects({ view, frame }: ViewFacts, report: Report): void {
  const { bloom, ambientOcclusion, groundShadow, fxaa } = view;
  const [solids, glassy] = [frame.solids.length, frame.glassy.length];
  // Two solids and one glass read as "2 solids and 1 glass", and without glass the second half is
  // dropped.
  const casting = `${countOf(solids, 'solid')}${glassy > 0 ? words` and ${glassy} glass` : ''}`;
  const parts = [
    bloom && `bloom ${describeSettings(bloom)}`,
    ambientOcclusion && `ambient occlusion ${describeSettings(ambientOcclusion)}`,
    groundShadow && `ground shadow under ${casting} ${describeSettings(groundShadow)}`,
    fxaa && 'FXAA',
  ].filter(Boolean);
  if (parts.length > 0) report.say(`Effects: ${parts.join(', ')}`);
  if (groundShadow && solids + glassy === 0) {
    const reason = 'every mesh only receives shadows (receiveShadow on, castShadow off), or is see-through';
    const help = 'set castShadow: true on what should cast';
    report.warn(`groundShadow is on but nothing casts it - ${reason}; ${help}`);
  }
  // A single light whose group is null is enough to prevent the warning. With no lights at all,
  // every() is true, so that case is warned about as well.
  if (ambientOcclusion && frame.environment === 'none' && frame.lights.every(({ group }) => group !== null)) {
    const reason = 'there is no light from all round for it to dim - it leaves direct light alone';
    const help = 'add a HemisphereLight or AmbientLight, or set scene.environment';
    report.warn(`ambientOcclusion is on but ${reason}; ${help}`);
  }
}

export function explainRefinement({ view }: ViewFacts, report: Report): void {
  const { camera, refine, renderer, renderMode } = view;
  // An aperture of 0 counts as no lens, so depth of field is then neither described nor warned
  // about.
  const lens = camera instanceof PerspectiveCamera && camera.aperture > 0 ? camera : null;
  if (refine || lens) {
    const pivot = lens?.focusDistance === null ? ' (the orbit pivot)' : '';
    const depth = lens ? words`; depth of field, aperture ${lens.aperture}, focused ${lens.focus} ahead${pivot}` : '';
    report.say(`Refine: ${refine ? words`${refine.samples} samples a still view` : 'off'}${depth}`);
  }
  // Looks for perspective settings that ended up on the camera object. They matter only if it is
  // orthographic, where one gives "fov does nothing" and two give "fov and aperture do nothing".
  const unused = ['fov', 'aperture', 'focusDistance'].filter((key) => key in camera);
  if (camera instanceof OrthographicCamera && unused.length > 0) {
    const nothing = `${unused.join(' and ')} ${unused.length === 1 ? 'does' : 'do'} nothing`;
    const help = "zoom it with 'height', or switch with view.camera = 'perspective'";
    report.warn(`the camera is orthographic, so ${nothing} - they're a perspective camera's; ${help}`);
  }
  // At most one of these three warnings is given. A device that cannot refine comes before the
  // render mode, since changing the mode would not help there.
  if (lens && !refine) {
    const help = 'set view.refine = true, or export with view.toImage({ samples })';
    const reason = 'depth of field shows only in refined pictures';
    report.warn(`the camera has an aperture but refine is off - ${reason}; ${help}`);
  } else if (refine && !renderer.canRefine) {
    report.warn("refine is on but this device can't draw to float targets - pictures aren't refined");
  } else if (refine && renderMode === 'always') {
    const reason = "the view is never still, so it never refines; use renderMode 'auto'";
    report.warn(`refine is on but renderMode is 'always' - ${reason}`);
  }
}

export function explainDebug({ view: { debug } }: ViewFacts, report: Report): void {
  if (!debug) return;
  const on = Object.entries(debug).filter(([, value]) => value !== false);
  // A plain true shows just the name, as in "axes", and another value is put in brackets, as in
  // "bounds (hovered)". If everything is false the text is empty and the line says "nothing".
  const settings = on.map(([key, value]) => (value === true ? key : `${key} (${value})`)).join(', ');
  report.say(`Debug drawing: ${settings || 'nothing'} - helpers aren't part of the scene, picked or counted above`);
}
