import type { Cell } from './describeCells';

type Numbered = { number: number; cell: Cell };

/** What a chat was last told of each cell, by its number: a person may change, add and delete cells meanwhile. */
export class KnownCells {
  readonly #cells: { id: string; source: string }[] = [];

  learn(cells: readonly Numbered[]): void {
    for (const { number, cell } of cells) this.#cells[number - 1] = { id: cell.getId(), source: cell.getSource() };
  }

  /** The cells behind it get another number. */
  learnInserted({ number, cell }: Numbered): void {
    this.#cells.length = Math.max(this.#cells.length, number - 1);
    this.#cells.splice(number - 1, 0, { id: cell.getId(), source: cell.getSource() });
  }

  forgetDeleted(number: number): void {
    this.#cells.splice(number - 1, 1);
  }

  /** Fails when the number leads to a text that the chat does not know, or to another cell by now. */
  require({ number, cell }: Numbered): void {
    const known = this.#cells[number - 1];
    if (!known) {
      if (cell.getSource().trim() === '') return;
      throw new Error(`You have not read cell ${number} yet. Read it first, and keep what is to stay.`);
    }
    if (known.id === cell.getId() && known.source === cell.getSource()) return;
    throw new Error(`Cell ${number} is not as you know it: somebody has changed the notebook. Read it again.`);
  }
}
