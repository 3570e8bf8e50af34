import type { Popover } from '@base-ui/react/popover';
import { createElement } from 'react';
import type { ComponentProps, ElementType, ReactElement } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';
import { positionerClass } from './popupClasses';

/** Where a popup stands in relation to what it belongs to. */
export type Placement = Pick<
  ComponentProps<typeof Popover.Positioner>,
  'side' | 'sideOffset' | 'align' | 'alignOffset' | 'anchor' | 'collisionAvoidance' | 'positionMethod'
>;

/** Below what opened it, both beginning at the same edge. */
export const belowTrigger = { side: 'bottom', sideOffset: 8, align: 'start', alignOffset: 0 } as const;

export type FloatingPopupProps<Popup extends ElementType> = PartProps<Popup> &
  Placement & {
    /** Where to render, for a surface that keeps its popups inside. */
    container?: ComponentProps<typeof Popover.Portal>['container'];
    /** What only the layer of this kind of popup that finds the place knows. */
    positioner?: Record<string, unknown>;
  };

interface FloatingLook extends Placement {
  slot: string;
  classes: string;
  positionerClasses?: string;
}

/**
 * The three layers of everything that floats: a portal, the layer that finds the place, and the popup itself, which gets
 * whatever the others do not take.
 */
export function floatingPopup<Popup extends ElementType>(
  { Portal, Positioner, Popup }: { Portal: ElementType; Positioner: ElementType; Popup: Popup },
  { slot, classes, positionerClasses, ...usual }: FloatingLook,
): (props: FloatingPopupProps<Popup>) => ReactElement {
  const FloatingPopup = ({
    container,
    side = usual.side,
    sideOffset = usual.sideOffset,
    align = usual.align,
    alignOffset = usual.alignOffset,
    anchor,
    collisionAvoidance,
    positionMethod,
    positioner,
    className,
    ...props
  }: FloatingPopupProps<ElementType>) => (
    <Portal container={container}>
      <Positioner
        className={mergeClasses(positionerClass, positionerClasses)}
        {...{ side, sideOffset, align, alignOffset, anchor, collisionAvoidance, positionMethod, ...positioner }}
      >
        {createElement<Record<string, unknown>>(Popup, {
          'data-slot': slot,
          ...props,
          className: mergeClasses(classes, className),
        })}
      </Positioner>
    </Portal>
  );
  FloatingPopup.displayName = `FloatingPopup(${slot})`;
  return FloatingPopup;
}
