/*
 * Renders form components in a real browser and checks what only a browser can tell: computed
 * styles, measured boxes, focus and the effect of real presses. Each test renders its own tree,
 * acts on it and reads the result from the DOM. The style sheet import is part of the setup, since
 * directions, rings and corner sizes come from it. Where a style or position may settle late, the
 * test polls before it compares.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  Checkbox,
  Field,
  FieldContent,
  FieldError,
  FieldGroup,
  FieldLabel,
  InputGroup,
  InputGroupAddon,
  InputGroupInput,
  Slider,
  Switch,
  ToggleGroup,
  ToggleGroupItem,
} from '@vorn/ui';
import '@vorn/ui/styles.css';

const taken = { message: 'Port 9350 is taken.' };
const low = { message: 'Too low.' };

// The undefined cases demand that no alert element exists at all, because an empty one would give
// an empty string. In the list case the second "taken" is dropped and the order of first
// appearance stays.
test.each([
  { what: 'the same message once, as words', errors: [taken, taken, taken], shown: 'Port 9350 is taken.' },
  {
    what: 'several as a list',
    errors: [taken, low, taken],
    shown: '<ul><li>Port 9350 is taken.</li><li>Too low.</li></ul>',
  },
  { what: 'nothing without errors', errors: [], shown: undefined },
  { what: 'nothing for an empty message', errors: [{ message: '' }], shown: undefined },
])('an error line shows $what', async ({ errors, shown }) => {
  const { container } = await render(<FieldError errors={errors} />);
  // Only the inside of the alert is compared, and class attributes are cut out together with the
  // space before them, so a change of styling does not break the expected markup.
  expect(container.querySelector('[role=alert]')?.innerHTML.replaceAll(/ class="[^"]*"/g, '')).toBe(shown);
});

test('a field stands in a row only where its group is wide enough', async () => {
  // The width sits on a wrapper, so the window keeps its size and only the room for the group
  // changes. The change from column to row has to fall between 440 and 460 pixels.
  const field = (width: number) => (
    <div style={{ width }}>
      <FieldGroup>
        <Field orientation="responsive" data-testid="field">
          <FieldContent>Name</FieldContent>
          <Switch aria-label="Name" />
        </Field>
      </FieldGroup>
    </div>
  );
  const view = await render(field(440));
  // A function, so that the style is read anew after the second render.
  const direction = () => getComputedStyle(page.getByTestId('field').element()).flexDirection;
  expect(direction()).toBe('column');
  await view.rerender(field(460));
  expect(direction()).toBe('row');
});

test('all of a choice card is its check box, and the card shows the focus', async () => {
  const onCheckedChange = vi.fn();
  await render(
    <FieldLabel data-testid="card">
      <Field orientation="horizontal">
        <FieldContent>Delete the worktree too</FieldContent>
        <Checkbox onCheckedChange={onCheckedChange} />
      </Field>
    </FieldLabel>,
  );
  await page.getByText('Delete the worktree too').click();
  // Comparing the whole list of calls also proves that one press toggles once. A press handled by
  // both the label and the box would give true and then false.
  expect(onCheckedChange.mock.calls.map(([checked]) => checked)).toEqual([true]);
  // Focus that comes from a press need not show a ring. Going back one stop and forward again
  // brings it to the check box by keyboard.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Tab}');
  await expect.element(page.getByRole('checkbox')).toHaveFocus();
  const ring = (element: Element) => getComputedStyle(element).boxShadow.includes('3px');
  await expect.poll(() => ring(page.getByTestId('card').element())).toBe(true);
  // This comes after the poll on purpose: by now the ring is drawn on the card, so its absence on
  // the box means something.
  expect(ring(page.getByRole('checkbox').element())).toBe(false);
});

test('the frame of an input group shows what its field is, and a press beside the text means the text', async () => {
  await render(
    <InputGroup data-testid="frame">
      <InputGroupInput aria-label="Port" aria-invalid />
      <InputGroupAddon>Port</InputGroupAddon>
    </InputGroup>,
  );
  // A computed style is live, so this one object can be polled below.
  const frame = getComputedStyle(page.getByTestId('frame').element());
  const field = page.getByRole('textbox').element();
  await expect.poll(() => frame.boxShadow).toContain('3px');
  expect(getComputedStyle(field).boxShadow).not.toContain('3px');
  // The label of the input is an attribute and not text, so this finds the addon. The press must
  // end with focus in the input.
  await page.getByText('Port').click();
  expect(document.activeElement).toBe(field);
});

test('a slider has a thumb for each number, inside its track at both ends', async () => {
  const view = await render(<Slider aria-label="Range" value={[0, 50, 100]} style={{ width: 200 }} />);
  const thumbs = () =>
    [...document.querySelectorAll('[data-slot=slider-thumb]')].map((thumb) => thumb.getBoundingClientRect());
  const track = document.querySelector('[data-slot=slider]')!.getBoundingClientRect();
  expect(thumbs()).toHaveLength(3);
  // The outer edges of the first and last thumb have to meet the edges of the track. Thumbs
  // centred on 0 and 100 would stick out by half their width.
  await expect.poll(() => [thumbs()[0]!.left, thumbs()[2]!.right]).toEqual([track.left, track.right]);
  // The new key mounts a fresh slider. Without it the old instance would go from a given value to
  // a default one, which counts only at mounting.
  await view.rerender(<Slider key="one" aria-label="Range" defaultValue={40} />);
  expect(thumbs()).toHaveLength(1);
  await expect.element(page.getByRole('slider', { name: 'Range' })).toHaveValue('40');
});

test("a group's look wins over that of its toggles, which join without space", async () => {
  await render(
    <ToggleGroup variant="outline" spacing={0}>
      <ToggleGroupItem value="unified">Unified</ToggleGroupItem>
      <ToggleGroupItem value="split" variant="default" size="sm">
        Split
      </ToggleGroupItem>
    </ToggleGroup>,
  );
  const [unified, split] = ['Unified', 'Split'].map((name) => page.getByRole('button', { name }).element());
  // The group sets a variant but no size, so the item loses its own "default" and keeps its "sm".
  expect([split!.dataset['variant'], split!.dataset['size']]).toEqual(['outline', 'sm']);
  expect(unified!.getBoundingClientRect().right).toBe(split!.getBoundingClientRect().left);
  const { borderTopLeftRadius, borderLeftWidth, borderTopRightRadius } = getComputedStyle(split!);
  // The second item gives up its left border and left corners where it meets the first, so the
  // seam is one line wide. Its right corner, the end of the group, stays round.
  expect([borderTopLeftRadius, borderLeftWidth, borderTopRightRadius]).toEqual(['0px', '0px', '8px']);
});
