import { useRef, useState, type DragEvent } from 'react';
import type { ObjectRef, ObjectTypeDefinition } from '../definitions/domainObjects';
import { hasAcceptedObjectRefs, readObjectRefs, writeObjectRefs } from './objectRefs';

/** The browser takes a press for a drag after four pixels. Hands that shake move further while they click. */
const CLICK_REACH = 16;

/** Makes an element a source of these references: spread the props on it. */
export function useObjectRefDrag(refs: readonly ObjectRef[], { disabled = false }: { disabled?: boolean } = {}) {
  const press = useRef<{ x: number; y: number; button: Element | null | undefined }>(undefined);
  /** Who brings back what they have taken away wants it to stay there. */
  const forgetOnceAway = ({ clientX, clientY }: DragEvent) => {
    const { x, y } = press.current ?? { x: 0, y: 0 };
    if (Math.hypot(clientX - x, clientY - y) >= CLICK_REACH) press.current = undefined;
  };
  return {
    draggable: !disabled,
    onDragStart({ clientX: x, clientY: y, dataTransfer }: DragEvent) {
      if (disabled) return;
      writeObjectRefs(dataTransfer, refs);
      press.current = { x, y, button: document.elementFromPoint(x, y)?.closest('button') };
    },
    onDrag(event: DragEvent) {
      // The last one tells no place.
      if (event.clientX || event.clientY) forgetOnceAway(event);
    },
    onDragEnd(event: DragEvent) {
      forgetOnceAway(event);
      const { ctrlKey, metaKey, shiftKey } = event;
      press.current?.button?.dispatchEvent(
        new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, ctrlKey, metaKey, shiftKey }),
      );
      press.current = undefined;
    },
  };
}

export interface ObjectRefDropOptions {
  accepts: readonly (ObjectTypeDefinition | string)[];
  onOver?: (event: DragEvent) => void;
  onLeave?: () => void;
  onDrop: (refs: ObjectRef[], event: DragEvent) => void;
}

/** Makes an element a target for references of the accepted types: spread `props` on it. */
export function useObjectRefDrop({ accepts, onOver, onLeave, onDrop }: ObjectRefDropOptions) {
  const [isOver, setIsOver] = useState(false);
  const types = accepts.map((type) => (typeof type === 'string' ? type : type.id));
  const accept = (event: DragEvent) => {
    const isAccepted = hasAcceptedObjectRefs(event.dataTransfer, types);
    if (isAccepted) event.preventDefault();
    return isAccepted;
  };
  const leave = () => {
    setIsOver(false);
    onLeave?.();
  };
  const props = {
    onDragEnter(event: DragEvent) {
      if (!accept(event)) return;
      setIsOver(true);
      onOver?.(event);
    },
    onDragOver(event: DragEvent) {
      if (accept(event)) onOver?.(event);
    },
    onDragLeave(event: DragEvent) {
      const isWithin = event.relatedTarget instanceof Node && event.currentTarget.contains(event.relatedTarget);
      if (!isWithin) leave();
    },
    onDrop(event: DragEvent) {
      const isAccepted = accept(event);
      leave();
      const refs = isAccepted ? readObjectRefs(event.dataTransfer, types) : [];
      if (refs.length > 0) onDrop(refs, event);
    },
  };
  return { isOver, props };
}
