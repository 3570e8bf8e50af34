import { isZoomedOut } from '../../core/frame/collectLabels';
import type { FrameRecord } from '../../core/frame/FrameRecord';
import type { Camera } from '../../view/camera/cameras';
import { OcclusionPicker } from './OcclusionPicker';

/** From so many labels on, things are sorted first. */
const SORTED_FROM = 8;
/** A label on a surface is not behind that surface. */
const IN_FRONT = 0.995;

/** Finds the labels whose point lies behind something. */
export class LabelOcclusion {
  readonly #picker = new OcclusionPicker();

  test(frame: FrameRecord, camera: Camera, height: number): void {
    const labels = frame.labels.filter((label) => label.style.occlude && label.visible && !isZoomedOut(label, height));
    if (labels.length === 0) return;
    const picker = this.#picker.from(camera).solids(frame);
    if (labels.length >= SORTED_FROM) picker.sortForScreen();
    for (const label of labels) {
      const distance = picker.through(label.ndc).ray.origin.distanceTo(label.position);
      label.occluded = picker.blocked(distance * IN_FRONT, label.node, label.index, label.ndc);
    }
  }
}
