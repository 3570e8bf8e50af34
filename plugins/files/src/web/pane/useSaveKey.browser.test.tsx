/*
 * Checks which view answers Ctrl+S when several are mounted and all of them listen on the window.
 * Each File adds its name to a shared list when it is told to save, so the list shows who answered
 * and how often.
 */
import { useRef } from 'react';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useSaveKey } from './useSaveKey';

test('Ctrl+S saves the file that has the keyboard, whichever pane is still the active one, and the active one from outside', async () => {
  let saved: string[] = [];
  function File({ name }: { name: string }) {
    const view = useRef<HTMLDivElement>(null);
    useSaveKey(view, () => saved.push(name));
    return (
      <div ref={view}>
        <input id={name} />
      </div>
    );
  }
  // Empties the list first, so that each answer holds only what this one key press saved.
  const saves = async (place: string) => {
    saved = [];
    document.getElementById(place)!.focus();
    await userEvent.keyboard('{Control>}s{/Control}');
    return saved;
  };
  await render(
    <>
      <input id="outside" />
      <div data-pane-active="false">
        <File name="clicked" />
      </div>
      <div data-pane-active="true">
        <File name="active" />
      </div>
      <div data-pane-active="false">
        <input id="chat" />
      </div>
    </>,
  );
  expect(await saves('clicked')).toEqual(['clicked']);
  expect(await saves('active')).toEqual(['active']);
  // The chat has a frame of its own with the keyboard in it, so not even the pane marked active
  // may save.
  expect(await saves('chat')).toEqual([]);
  expect(await saves('outside')).toEqual(['active']);
  // As a Russian keyboard has it.
  dispatchEvent(new KeyboardEvent('keydown', { key: 'ы', code: 'KeyS', keyCode: 83, ctrlKey: true }));
  // The first entry is from the key press before, as the list was not emptied in between; the
  // second is from this event.
  expect(saved).toEqual(['active', 'active']);
});
