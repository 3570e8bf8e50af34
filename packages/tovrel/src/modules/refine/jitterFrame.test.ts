import { expect, it } from 'vitest';
import { collectFrame } from '../../core/frame/collectFrame';
import { projectLabel } from '../../core/frame/collectLabels';
import { Scene } from '../../core/scene';
import { PerspectiveCamera } from '../../view/camera/cameras';
import { applyRefineJitter } from './jitterFrame';

it('many pictures agree about what is in focus, and spread what is not evenly around its place', () => {
  const camera = new PerspectiveCamera({ position: [0, 0, 5], target: 0, fov: 90, aperture: 0.5, near: 0.1 });
  const placesOf = (point: number[]) =>
    Array.from({ length: 256 }, (_, i) => {
      const frame = collectFrame(new Scene(), camera);
      applyRefineJitter(frame, i, camera, 1000, 1000);
      return projectLabel(point, frame.camera).ndc;
    });
  const spreadOf = (places: [number, number][], [x, y]: [number, number]) =>
    Math.max(...places.map((place) => Math.hypot(place[0] - x, place[1] - y)));
  const meanOf = (places: [number, number][], axis: 0 | 1) =>
    places.reduce((sum, place) => sum + place[axis], 0) / places.length;

  // A pixel is 0.002 wide, and each picture is moved by up to one both ways.
  expect(spreadOf(placesOf([1, 2, 0]), [0.2, 0.4])).toBeLessThan(0.003);
  // The lens's edge shifts things by 0.5 / 5 at the focus and by 0.5 / 10 there: they part by the difference.
  const behind = placesOf([0, 0, -5]);
  expect(spreadOf(behind, [0, 0])).toBeCloseTo(0.05, 2);
  expect([meanOf(behind, 0), meanOf(behind, 1)]).toEqual([expect.closeTo(0, 2), expect.closeTo(0, 2)]);
  expect(camera.position.toArray()).toEqual([0, 0, 5]);
});
