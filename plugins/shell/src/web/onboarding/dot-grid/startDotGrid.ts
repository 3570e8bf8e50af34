/*
 * Connects the page to the shaders: pointer, size and theme events change the trail, the ripple
 * start or the uniforms, and then ask for a frame. `draw` moves the trail on, hands its state to
 * the graphics card and asks for the next frame while a ripple runs or the trail has not settled.
 * The closures share `box`, the canvas rectangle that turns window coordinates into canvas ones.
 * Colours and size must be set before the first frame, and the returned function takes everything
 * down again.
 */
import { createDotGridProgram } from './createDotGridProgram';
import { PointerTrail } from './PointerTrail';
import { dotGridSettings, paletteUniforms, pixelRatioFor, SHADER_SETTINGS } from './dotGridSettings';
import { FRAGMENT_SHADER, VERTEX_SHADER } from './shaders';

/** How long one step of the trail lasts. Where frames take longer, several steps are made at once. */
const STEP_MS = 1000 / 60;
/**
 * After a gap of a second 60 steps would be due; the trail then makes 12 and simply arrives a
 * little later.
 */
const STEPS_AT_MOST = 12;

const INTERACTIVE = [
  'button, a, input, textarea, select, label, [contenteditable=""], [contenteditable="true"]',
  '[role=button], [role=checkbox], [role=switch], [role=radio], [role=link]',
].join();

/** Whether a press there has a purpose of its own. */
export const isInteractiveTarget = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest(INTERACTIVE) !== null;

/**
 * Draws dots that light up around the pointer and in rings from each press. Frames run only while something moves.
 * Answers what ends it, or undefined where the page cannot draw with the graphics card.
 */
export function startDotGrid(
  canvas: HTMLCanvasElement,
  getIntroOrigin: () => Element | null,
): (() => void) | undefined {
  // The fragment shader multiplies its colour by alpha, which `premultipliedAlpha` expects, and it
  // softens the edges of the dots itself.
  const gl = canvas.getContext('webgl2', { premultipliedAlpha: true, antialias: false });
  const program = gl && createDotGridProgram(gl, VERTEX_SHADER, FRAGMENT_SHADER);
  if (!gl || !program) return undefined;
  const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
  // Uniform calls write to the program in use, so this has to come before the first of them.
  gl.useProgram(program);

  const buffer = gl.createBuffer();
  gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
  // One triangle that reaches out to 3 covers the whole square from -1 to 1, so three corners fill
  // the canvas.
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 3, -1, -1, 3]), gl.STATIC_DRAW);
  const position = gl.getAttribLocation(program, 'a_position');
  gl.enableVertexAttribArray(position);
  gl.vertexAttribPointer(position, 2, gl.FLOAT, false, 0, 0);

  const locations = new Map<string, WebGLUniformLocation | null>();
  const uniform = (name: string) => {
    // Asks with `has`, so that a null location is remembered too; WebGL ignores a value set at
    // null.
    if (!locations.has(name)) locations.set(name, gl.getUniformLocation(program, name));
    return locations.get(name) ?? null;
  };
  for (const name of SHADER_SETTINGS) gl.uniform1f(uniform(`u_${name}`), dotGridSettings[name]);
  gl.uniform2f(uniform('u_clearHalfSize'), ...dotGridSettings.clearHalfSize);

  let box = canvas.getBoundingClientRect();
  const trail = new PointerTrail();
  let rippleStart: number | undefined;
  let frame = 0;
  let lastDrawn = 0;

  function draw(): void {
    // Cleared first, or `schedule` below would think that a frame is still pending and the
    // movement would stop.
    frame = 0;
    if (!gl) return;
    const now = performance.now();
    // After a rest the first step is an ordinary one.
    const elapsed = lastDrawn === 0 ? STEP_MS : now - lastDrawn;
    // At 30 frames a second about 33 ms have passed, which makes two steps; a very short frame
    // still makes one.
    const steps = Math.min(STEPS_AT_MOST, Math.max(1, Math.round(elapsed / STEP_MS)));
    for (let step = 0; step < steps; step += 1) trail.step();
    // 1 stands for no ripple, and the shader then skips it. 1300 ms after a press the value is
    // 0.5.
    const progress = rippleStart === undefined ? 1 : Math.min(1, (now - rippleStart) / dotGridSettings.rippleDuration);
    if (progress === 1) rippleStart = undefined;

    gl.uniform2fv(
      uniform('u_trail'),
      trail.points.flatMap(({ x, y }) => [x, y]),
    );
    gl.uniform1f(uniform('u_hoverIntensity'), trail.intensity);
    gl.uniform1f(uniform('u_rippleProgress'), progress);
    gl.clearColor(0, 0, 0, 0);
    gl.clear(gl.COLOR_BUFFER_BIT);
    gl.drawArrays(gl.TRIANGLES, 0, 3);
    const goesOn = rippleStart !== undefined || !trail.isResting;
    lastDrawn = goesOn ? now : 0;
    if (goesOn) schedule();
  }
  function schedule(): void {
    if (frame === 0) frame = requestAnimationFrame(draw);
  }

  const setColors = () => {
    const isDark = canvas.closest('[data-theme="dark"]') !== null;
    for (const [name, rgb] of paletteUniforms(isDark)) gl.uniform3fv(uniform(name), rgb);
    schedule();
  };
  const resize = () => {
    box = canvas.getBoundingClientRect();
    // A window of 1920 by 1080 at a device ratio of 2 would need 8.3 million pixels; the ratio
    // falls to about 1.39, and the buffer becomes 2667 by 1500.
    const ratio = pixelRatioFor(box.width, box.height, devicePixelRatio);
    // Setting a size empties the canvas even when the number is the same, which is why a new frame
    // is asked for below.
    canvas.width = Math.max(1, Math.round(box.width * ratio));
    canvas.height = Math.max(1, Math.round(box.height * ratio));
    gl.viewport(0, 0, canvas.width, canvas.height);
    gl.uniform2f(uniform('u_resolution'), canvas.width, canvas.height);
    gl.uniform1f(uniform('u_pixelRatio'), ratio);
    schedule();
  };
  const ripple = (x: number, y: number) => {
    if (isStill || box.width === 0 || box.height === 0) return;
    // The origin is a share of the canvas with y counted from the bottom: a press a quarter of the
    // way down gives 0.75. There is one origin and one start, so a new ripple replaces the one
    // that runs.
    gl.uniform2f(uniform('u_rippleOrigin'), (x - box.left) / box.width, 1 - (y - box.top) / box.height);
    rippleStart = performance.now();
    schedule();
  };

  const listening = new AbortController();
  const { signal } = listening;
  const leave = () => {
    // A settled trail has no frame running, so the fade needs one. The question comes before
    // `leave`, which clears the answer.
    if (trail.isInside) schedule();
    trail.leave();
  };
  window.addEventListener(
    'pointermove',
    ({ clientX, clientY, pointerType }) => {
      if (isStill || pointerType === 'touch') return;
      trail.moveTo({ x: clientX - box.left, y: clientY - box.top });
      schedule();
    },
    { passive: true, signal },
  );
  document.documentElement.addEventListener('pointerleave', leave, { signal });
  window.addEventListener('blur', leave, { signal });
  window.addEventListener(
    'pointerdown',
    ({ clientX, clientY, target: pressed }) => {
      if (!isInteractiveTarget(pressed)) ripple(clientX, clientY);
    },
    { signal },
  );
  const sizes = new ResizeObserver(resize);
  sizes.observe(canvas);
  const themes = new MutationObserver(setColors);
  themes.observe(document.documentElement, { subtree: true, attributes: true, attributeFilter: ['data-theme'] });
  // The element is looked up and measured when the timer fires, not at the start; without one the
  // ring begins in the middle of the canvas.
  const intro = setTimeout(() => {
    const { left, top, width, height } = (getIntroOrigin() ?? canvas).getBoundingClientRect();
    ripple(left + width / 2, top + height / 2);
  }, dotGridSettings.introDelay);

  setColors();
  resize();
  return () => {
    clearTimeout(intro);
    // No frame may run after this, since `draw` uses the program deleted below.
    cancelAnimationFrame(frame);
    sizes.disconnect();
    themes.disconnect();
    listening.abort();
    gl.deleteBuffer(buffer);
    gl.deleteProgram(program);
  };
}
