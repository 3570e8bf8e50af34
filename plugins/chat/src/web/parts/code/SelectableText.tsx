import { Component, type ComponentProps, createRef } from 'react';

type SelectableTextProps = Omit<ComponentProps<'div'>, 'ref'> & { 'data-slot'?: string; 'data-find-distant'?: string };

interface Selected {
  from: Text;
  fromOffset: number;
  to: Text;
  toOffset: number;
}

/**
 * Text that grows while somebody selects in it. React writes the last words of a paragraph anew with each that follows,
 * and the browser then lets go of what is selected there. Only a class hears of an update before the document changes.
 */
export class SelectableText extends Component<SelectableTextProps> {
  readonly #root = createRef<HTMLDivElement>();

  get element(): HTMLElement | null {
    return this.#root.current;
  }

  override getSnapshotBeforeUpdate(): Selected | null {
    const { anchorNode: from, anchorOffset = 0, focusNode: to, focusOffset = 0 } = getSelection() ?? {};
    const isHere = from instanceof Text && to instanceof Text && this.#root.current?.contains(to);
    return isHere ? { from, fromOffset: anchorOffset, to, toOffset: focusOffset } : null;
  }

  override componentDidUpdate(_props: SelectableTextProps, _state: object, selected?: Selected | null): void {
    const selection = getSelection();
    if (!selected || !selection) return;
    const { from, fromOffset, to, toOffset } = selected;
    const isKept = selection.anchorOffset === fromOffset && selection.focusOffset === toOffset;
    if (isKept || !from.isConnected || !to.isConnected || fromOffset > from.length || toOffset > to.length) return;
    selection.setBaseAndExtent(from, fromOffset, to, toOffset);
  }

  override render() {
    return <div {...this.props} ref={this.#root} />;
  }
}
