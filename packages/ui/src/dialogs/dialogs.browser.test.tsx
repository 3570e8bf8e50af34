/*
 * Opens, stacks and closes dialogs in a browser and checks who has the keyboard, what is marked as
 * lying behind, and which presses count. Most tests hold the open state in a small component of
 * their own: a press runs a handler, the state changes, and the result is read from attributes or
 * from the focused element. A shared div plays the part of the app's page, and some tests render
 * into it. Marks and focus may settle after a render, so they are mostly polled; a plain check
 * stands where the result must already be there.
 */
import { type KeyboardEvent, useState } from 'react';
import { flushSync } from 'react-dom';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogTitle,
  Button,
  Dialog,
  DialogContent,
  DialogTitle,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
  Input,
  QuestionDialog,
} from '../index';
import '../styles.css';

/**
 * One element for all tests, put into the page before each and taken out after it. It has to be in
 * the document while a dialog opens, as it is the page that gets marked.
 */
const appRoot = document.createElement('div');
appRoot.id = 'root';
beforeEach(() => document.body.append(appRoot));
afterEach(() => appRoot.remove());

/**
 * For a missing element this is undefined, so `toBe(false)` also proves that the popup is there.
 */
const isBehind = (element: Element | null) => element?.hasAttribute('data-modal-behind');

/** A dialog that asks before it deletes, and counts how often it was told to. */
function DeletingDialog({ popupRef }: { popupRef?: (popup: HTMLElement | null) => void }) {
  // The settings dialog is open from the start and the question is not, so a test begins with one
  // layer and gets its second by a click.
  const [open, setOpen] = useState(true);
  const [asking, setAsking] = useState(false);
  const [deletions, setDeletions] = useState(0);
  return (
    <>
      {/* A new reference at every render must not change which dialog counts as the top one. */}
      <Dialog open={open} onOpenChange={setOpen}>
        <DialogContent data-qa-id="settings" ref={(popup) => popupRef?.(popup)}>
          <DialogTitle>Session</DialogTitle>
          <Button onClick={() => setAsking(true)}>Delete…</Button>
        </DialogContent>
      </Dialog>
      <AlertDialog open={asking} onOpenChange={setAsking}>
        <AlertDialogContent data-qa-id="question">
          <AlertDialogTitle>Deleted {deletions} times</AlertDialogTitle>
          <AlertDialogCancel>Keep</AlertDialogCancel>
          <AlertDialogAction onClick={() => setDeletions((count) => count + 1)}>Delete</AlertDialogAction>
        </AlertDialogContent>
      </AlertDialog>
    </>
  );
}

/**
 * Looks in the whole document, because popups are rendered through a portal and not where their
 * component stands.
 */
const popup = (name: string) => document.querySelector(`[data-qa-id=${name}]`);

test('what lies behind the topmost dialog is marked, and no longer once the dialog begins to close', async () => {
  await render(<DeletingDialog />);
  await expect.poll(() => isBehind(appRoot)).toBe(true);
  expect(isBehind(popup('settings'))).toBe(false);

  await page.getByRole('button', { name: 'Delete…' }).click();
  // With two layers the page and the lower dialog are both behind; only the question is in front.
  await expect.poll(() => isBehind(popup('settings'))).toBe(true);
  expect(isBehind(popup('question'))).toBe(false);

  await page.getByRole('button', { name: 'Keep' }).click();
  await expect.poll(() => isBehind(popup('settings'))).toBe(false);
  // Closing the question uncovers one layer, not two: the page still has the settings dialog over
  // it.
  expect(isBehind(appRoot)).toBe(true);

  await userEvent.keyboard('{Escape}');
  await expect.poll(() => isBehind(appRoot)).toBe(false);
});

test('the action of a question leaves it open, and another render keeps the order', async () => {
  await render(<DeletingDialog />);
  await page.getByRole('button', { name: 'Delete…' }).click();
  // Without `exact`, the name would also fit "Delete…".
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  // The new count in the title shows that the handler ran and that both dialogs were rendered
  // again, the settings one with a new ref function. Neither may change which of them is on top.
  await expect.element(page.getByRole('alertdialog', { name: 'Deleted 1 times' })).toBeVisible();
  expect(isBehind(popup('settings'))).toBe(true);
  expect(isBehind(popup('question'))).toBe(false);
});

test('the answer that has the keyboard shows it, also to whoever has used the mouse', async () => {
  // With no answers, Cancel is the only button of the question.
  function Pushing() {
    const [isOpen, setOpen] = useState(false);
    return (
      <>
        <Button onClick={() => setOpen(true)}>Push</Button>
        <QuestionDialog open={isOpen} title="Push?" description="To main." onClose={() => {}} answers={[]} />
      </>
    );
  }
  await render(<Pushing />);
  await page.getByRole('button', { name: 'Push' }).click();
  const cancel = page.getByRole('button', { name: 'Cancel' });
  await expect.element(cancel).toHaveFocus();
  // The cancel button's `focus:ring-3` is drawn as a box shadow 3 pixels wide. It has to be there
  // although a mouse click opened the question.
  await expect.poll(() => getComputedStyle(cancel.element()).boxShadow).toContain('3px');
});

test('Escape closes the topmost dialog alone, also when the keyboard is nowhere', async () => {
  await render(<DeletingDialog />);
  await page.getByRole('button', { name: 'Delete…' }).click();
  await expect.poll(() => isBehind(popup('settings'))).toBe(true);
  // With nothing focused, the key goes to the body and passes through neither popup, so the
  // dialogs must hear it elsewhere.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => isBehind(popup('settings'))).toBe(false);
  // A missing mark alone could also mean that both had closed; `data-open` shows that the lower
  // one has not.
  expect(popup('settings')?.hasAttribute('data-open')).toBe(true);
});

test('a dialog that vanishes while open leaves nothing marked, and its owner gets the real popup', async () => {
  let given: HTMLElement | null = null;
  // The ref function notes each value it is given, so after the unmount `given` shows whether it
  // was told of null.
  const view = await render(<DeletingDialog popupRef={(element) => (given = element)} />);
  await expect.poll(() => given).toBe(popup('settings'));
  // The whole tree goes at once, without the dialog being closed first. The marks have to be gone
  // by the next line, with no polling.
  await view.unmount();
  expect(isBehind(appRoot)).toBe(false);
  expect(given).toBe(null);
});

// A browser drops focus from a button that is removed or disabled. The first case takes the button
// away after the click, the second leaves it there disabled.
test.each(['goes', 'is disabled'])('a dialog keeps the keyboard when the button that had it %s', async (what) => {
  function Steps() {
    const [isNext, setNext] = useState(false);
    return (
      <Dialog open>
        <DialogContent>
          <DialogTitle>Steps</DialogTitle>
          {(!isNext || what === 'is disabled') && (
            <Button disabled={isNext} onClick={() => setNext(true)}>
              Next
            </Button>
          )}
        </DialogContent>
      </Dialog>
    );
  }
  await render(<Steps />);
  await page.getByRole('button', { name: 'Next' }).click();
  // With no button left that wants it, the popup itself takes the keyboard, so keys still reach
  // the dialog.
  await expect.element(page.getByRole('dialog')).toHaveFocus();
});

test('a field that was disabled while its text was tried has the keyboard again', async () => {
  // Gives elements and not a component, so each rerender keeps the same input and changes only
  // whether its fieldset is disabled.
  const address = (isTried: boolean) => (
    <Dialog open>
      <DialogContent>
        <DialogTitle>Workspace</DialogTitle>
        <fieldset disabled={isTried}>
          <input aria-label="Address" />
        </fieldset>
      </DialogContent>
    </Dialog>
  );
  const { rerender } = await render(address(false));
  await page.getByLabelText('Address').click();
  await rerender(address(true));
  // The fieldset disables the input inside it, so the field loses the keyboard although it stays
  // where it is.
  await expect.element(page.getByRole('dialog')).toHaveFocus();
  await rerender(address(false));
  await expect.element(page.getByLabelText('Address')).toHaveFocus();
});

test('a field that comes as the dialog closes in which it was chosen has the keyboard', async () => {
  function Page() {
    // One state mounts the new field and closes the dialog in the same render, so two things want
    // the keyboard at once.
    const [isNaming, setNaming] = useState(false);
    return (
      <>
        {isNaming && <input aria-label="Name" autoFocus />}
        <Dialog open={!isNaming}>
          <DialogContent>
            <DialogTitle>Commands</DialogTitle>
            <Input aria-label="Command" onKeyDown={() => setNaming(true)} />
          </DialogContent>
        </Dialog>
      </>
    );
  }
  await render(<Page />, { container: appRoot });
  await page.getByRole('textbox', { name: 'Command' }).click();
  await userEvent.keyboard('{Enter}');
  // Waits until the popup is gone, because a dialog that is closing may still hand the keyboard
  // back. `useKeyboardBack` leaves it alone when something outside a dialog already has it.
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull());
  await expect.element(page.getByLabelText('Name')).toHaveFocus();
});

test('a dialog that opens as another one goes has the keyboard in its field', async () => {
  function Questions() {
    const [name, setName] = useState<string | undefined>('First');
    const goOn = () => {
      // Without `flushSync` the first dialog might still be there when the next one is asked for.
      // This way it is out of the document at once and the second comes a frame later, with a new
      // key and so as a new dialog.
      flushSync(() => setName(undefined));
      requestAnimationFrame(() => flushSync(() => setName('Second')));
    };
    return (
      name && (
        <Dialog key={name} open>
          <DialogContent>
            <DialogTitle>Question</DialogTitle>
            <input aria-label={name} onKeyDown={goOn} />
          </DialogContent>
        </Dialog>
      )
    );
  }
  await render(<Questions />);
  await page.getByLabelText('First').click();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByLabelText('Second')).toHaveFocus();
});

// The menu gives up the keyboard as it closes, while the dialog wants it for its field; both
// follow from one press of Enter.
test('a dialog that was chosen in a menu by key has the keyboard in its field', async () => {
  function Renaming() {
    const [open, setOpen] = useState(false);
    return (
      <>
        <DropdownMenu>
          <DropdownMenuTrigger>Session</DropdownMenuTrigger>
          <DropdownMenuContent>
            <DropdownMenuItem onClick={() => setOpen(true)}>Rename…</DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
        <Dialog open={open} onOpenChange={setOpen}>
          <DialogContent>
            <DialogTitle>Rename</DialogTitle>
            <input aria-label="Name" />
          </DialogContent>
        </Dialog>
      </>
    );
  }
  await render(<Renaming />, { container: appRoot });
  await page.getByRole('button', { name: 'Session' }).click();
  await expect.element(page.getByRole('menuitem')).toBeVisible();
  // The menu was opened by pointer, so the arrow goes to its only item before Enter chooses it.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(page.getByRole('textbox')).toHaveFocus();
});

test('the keyboard comes to nothing behind an open dialog, and to all of it once that closes', async () => {
  await render(<DeletingDialog />);
  // Made by hand and not by React: it only has to be something focusable within the marked page.
  const behind = document.createElement('button');
  appRoot.replaceChildren(behind);
  // Both are needed before the real check: the page is marked, and the keyboard has arrived in the
  // dialog. Otherwise `place` could be noted too early.
  await expect.poll(() => isBehind(appRoot) && popup('settings')?.contains(document.activeElement)).toBe(true);
  // Who writes there writes on.
  const place = document.activeElement;
  // A script can focus what lies behind, where a click would meet the overlay. The keyboard has to
  // be back within the microtask that is awaited next, and at the same element as before.
  behind.focus();
  await Promise.resolve();
  expect(document.activeElement).toBe(place);
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => isBehind(appRoot)).toBe(false);
  // Once the dialog has closed, the same call has to work, so the guard must end with the dialog.
  behind.focus();
  expect(document.activeElement).toBe(behind);
});

test('a question that takes away what asked it leaves the keyboard in the dialog, not behind it', async () => {
  function Model() {
    const [open, setOpen] = useState(false);
    const [asking, setAsking] = useState(false);
    const [isThere, setThere] = useState(true);
    // The button that opened the question goes in the same update that closes it, so there is
    // nothing to give the keyboard back to.
    const remove = () => {
      setThere(false);
      setAsking(false);
    };
    return (
      <>
        <Button onClick={() => setOpen(true)}>Catalog</Button>
        <Dialog open={open} onOpenChange={setOpen}>
          <DialogContent data-qa-id="catalog">
            <DialogTitle>Models</DialogTitle>
            {isThere && <Button onClick={() => setAsking(true)}>Delete…</Button>}
          </DialogContent>
        </Dialog>
        <AlertDialog open={asking} onOpenChange={setAsking}>
          <AlertDialogContent>
            <AlertDialogTitle>Delete it?</AlertDialogTitle>
            <AlertDialogAction onClick={remove}>Delete</AlertDialogAction>
          </AlertDialogContent>
        </AlertDialog>
      </>
    );
  }
  await render(<Model />, { container: appRoot });
  // Each press brings up the next button: Catalog opens the dialog, "Delete…" the question, and
  // Delete ends it. They are focused and pressed by key, so the keyboard is in each of them when
  // it is pressed.
  for (const name of ['Catalog', 'Delete…', 'Delete']) {
    const button = page.getByRole('button', { name, exact: true });
    await expect.element(button).toBeVisible();
    (button.element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
  }
  // It falls to the popup of the dialog that is still open, and not to the Catalog button behind
  // it.
  await expect.poll(() => document.activeElement).toBe(popup('catalog'));
});

test('a press beside a dialog closes it, but not once its form has been filled in: one writes on there', async () => {
  // Collects the reasons over both halves of the test, so the second half expects the first one's
  // entry before its own.
  const closedBy: string[] = [];
  const Naming = () => {
    const [open, setOpen] = useState(true);
    const close = (_open: boolean, { reason }: { reason: string }) => {
      closedBy.push(reason);
      setOpen(false);
    };
    return (
      <Dialog open={open} onOpenChange={close}>
        <DialogContent>
          <DialogTitle>Name</DialogTitle>
          <Input aria-label="Search" />
          <form>
            <Input aria-label="Name" />
          </form>
        </DialogContent>
      </Dialog>
    );
  };
  // The point lies near the corner, beside the centred popup. `force` skips the check that nothing
  // covers the body, as the overlay does.
  const typeAndPressBeside = async (field: string) => {
    await page.getByRole('textbox', { name: field }).fill('mine');
    await userEvent.click(document.body, { position: { x: 5, y: 5 }, force: true });
  };
  const view = await render(<Naming />);
  await typeAndPressBeside('Name');
  // The press was cancelled and the overlay keeps a mouse press from moving focus, so these words
  // go on after "mine".
  await userEvent.keyboard(' and yours');
  await expect.element(page.getByRole('textbox', { name: 'Name' })).toHaveValue('mine and yours');
  await userEvent.keyboard('{Escape}');
  // Only Escape is listed: the owner was never told of the press beside the dialog.
  await expect.poll(() => closedBy).toEqual(['escape-key']);
  await view.unmount();

  await render(<Naming />);
  // This field stands outside the form, so its text sets no mark and the press may close the
  // dialog.
  await typeAndPressBeside('Search');
  await expect.poll(() => closedBy).toEqual(['escape-key', 'outside-press']);
});

// In the first case the second click meets the overlay, as an outside press with a count of 2. In
// the second, the tall Cancel button comes up in the middle, where the Search button was pressed.
test.each([
  ['beside the button', 'top-0 left-0'],
  ['with another button over it', 'top-1/2 left-1/2 -translate-1/2'],
])('a double click opens a dialog %s, and leaves it open', async (_place, place) => {
  const Searching = () => {
    const [open, setOpen] = useState(false);
    return (
      <>
        <Button className={`fixed ${place}`} onClick={() => setOpen(true)}>
          Search
        </Button>
        <Dialog open={open} onOpenChange={setOpen}>
          <DialogContent showCloseButton={false}>
            <DialogTitle>Sessions</DialogTitle>
            <Button className="h-60" onClick={() => setOpen(false)}>
              Cancel
            </Button>
          </DialogContent>
        </Dialog>
      </>
    );
  };
  await render(<Searching />);
  await userEvent.dblClick(page.getByRole('button', { name: 'Search' }));
  const dialog = page.getByRole('dialog', { name: 'Sessions' });
  await expect.element(dialog).toBeVisible();
  // A later single click on Cancel has to work, so it is only the second half of the double click
  // that is ignored.
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
});

test('what had the keyboard before a dialog has it afterwards, also when a field of the dialog takes it at once', async () => {
  function Asking({ name }: { name: string }) {
    const [open, setOpen] = useState(false);
    // The key bubbles from the field to the region around it, so F2 opens the dialog from either
    // of them.
    const openOnKey = (event: KeyboardEvent) => event.key === 'F2' && setOpen(true);
    return (
      <>
        <div role="region" aria-label={name} tabIndex={-1} onKeyDown={openOnKey}>
          Words about {name}
          <Input aria-label={name} />
        </div>
        <Dialog open={open} onOpenChange={setOpen}>
          <DialogContent>
            <DialogTitle>Find</DialogTitle>
            <Input aria-label="Words" autoFocus />
          </DialogContent>
        </Dialog>
      </>
    );
  }
  await render(
    <>
      <Asking name="one" />
      <Asking name="two" />
    </>,
  );
  const [one, two] = ['one', 'two'].map((name) => page.getByRole('textbox', { name }));
  // Going back to the first field shows that the place is noted at each opening and not just once.
  // The region has a `tabIndex` of -1: it can be focused by a click but not by Tab, which
  // `useKeyboardBack` treats on its own.
  for (const field of [one!, two!, one!, page.getByRole('region', { name: 'two' })]) {
    // Close to the corner, so that in the region the click meets its words and not the field
    // inside it.
    await field.click({ position: { x: 2, y: 2 } });
    await userEvent.keyboard('{F2}');
    await expect.element(page.getByRole('textbox', { name: 'Words' })).toHaveFocus();
    await userEvent.keyboard('{Escape}');
    await expect.element(field).toHaveFocus();
  }
});

test('a question that comes while somebody writes is answered by no word, and one answer counts once', async () => {
  const answers: string[] = [];
  function Saving() {
    const [open, setOpen] = useState(false);
    // Each way out is written down, so an answer that was given twice would be listed twice.
    const close = (answer: string) => {
      answers.push(answer);
      setOpen(false);
    };
    // The question comes at the third letter, in the middle of typing, without a press that asked
    // for it.
    return (
      <>
        <input aria-label="Text" onInput={({ currentTarget: { value } }) => value === 'one' && setOpen(true)} />
        <QuestionDialog
          open={open}
          title="Overwrite it?"
          description="Something else has written the file."
          onClose={() => close('cancel')}
          answers={[{ label: 'Overwrite', run: () => close('overwrite') }]}
        />
      </>
    );
  }
  await render(<Saving />);
  await page.getByLabelText('Text').click();
  await userEvent.keyboard('one');
  await expect.element(page.getByRole('button', { name: 'Cancel' })).toHaveFocus();
  // Cancel has the keyboard by now, and both the space and Enter would press it. The popup holds
  // back keys that belong to the writing, so no answer is given.
  await userEvent.keyboard('two three{Enter}');
  expect(answers).toEqual([]);
  // Tab goes from Cancel to Overwrite. The first Enter answers; the second comes while the popup
  // fades, where its click is stopped.
  await userEvent.keyboard('{Tab}{Enter}{Enter}');
  expect(answers).toEqual(['overwrite']);
});

// The number is how often a space has closed the question. From the text field, `initialFocus`
// picks the popup itself, where a space presses nothing: 0. From the button, the library's choice
// stands and the space presses Cancel: 1.
test.each([
  ['over a text is answered by no key before the person has gone to a button', 'Text', 0],
  ['after a click is answered by the next key', 'Save', 1],
])('an unexpected question %s', async (_, place, answered) => {
  const onClose = vi.fn();
  // The mock only counts, so the question stays open after it was cancelled, and more keys can
  // follow.
  const Saving = ({ isSaved }: { isSaved: boolean }) => (
    <>
      <input aria-label="Text" />
      <button type="button">Save</button>
      {isSaved && <QuestionDialog isUnexpected title="Overwrite it?" description="" onClose={onClose} answers={[]} />}
    </>
  );
  const { rerender } = await render(<Saving isSaved={false} />);
  // The word names either the field or the button, so just one side of the `or` finds something.
  await page
    .getByLabelText(place)
    .or(page.getByRole('button', { name: place }))
    .click();
  await rerender(<Saving isSaved />);
  // The keyboard has to be in the question first, or the space would go to the field or button on
  // the page.
  await expect.poll(() => document.activeElement?.closest('[role=alertdialog]')).toBeTruthy();
  await userEvent.keyboard(' ');
  expect(onClose).toHaveBeenCalledTimes(answered);
  // In the first case Tab leads from the popup to Cancel, and Enter there now counts.
  await userEvent.keyboard('{Tab}{Enter}');
  expect(onClose).toHaveBeenCalled();
});

test('a double click on an answer does not answer the question that comes next in its place', async () => {
  const answers: string[] = [];
  function Saving() {
    const [label, ask] = useState('Save again');
    // The new label is in the document before the handler returns. As the label is also the
    // button's key, the second click of the pair meets a new button in the same place.
    const run = () => {
      answers.push(label);
      flushSync(() => ask('Overwrite'));
    };
    return <QuestionDialog title="Save it?" description="" onClose={() => {}} answers={[{ label, run }]} />;
  }
  await render(<Saving />);
  await userEvent.dblClick(page.getByRole('button', { name: 'Save again' }));
  // The second click has a `detail` of 2, which the answer's handler lets pass without running
  // anything.
  expect(answers).toEqual(['Save again']);
  await page.getByRole('button', { name: 'Overwrite' }).click();
  expect(answers).toEqual(['Save again', 'Overwrite']);
});

test('the second click on an answer is nothing to what lies below the dialog', async () => {
  const onRevert = vi.fn();
  // The question is taken out by its owner at the first click, with no closing state in between,
  // and the button below fills the whole window. It listens to the press as well as the click, so
  // either would be noticed.
  function Committing() {
    const [isAsked, setAsked] = useState(true);
    const run = () => setAsked(false);
    return (
      <>
        <button className="fixed inset-0" onMouseDown={onRevert} onClick={onRevert}>
          Revert to here
        </button>
        {isAsked && <QuestionDialog title="Push?" description="" onClose={run} answers={[{ label: 'Push', run }]} />}
      </>
    );
  }
  await render(<Committing />);
  await userEvent.dblClick(page.getByRole('button', { name: 'Push' }));
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  expect(onRevert).not.toHaveBeenCalled();
  await page.getByRole('button', { name: 'Revert to here' }).click();
  // A single click now makes two calls, one for the mouse press and one for the click. This shows
  // that the button can be reached again and that the zero before was not for want of a listener.
  expect(onRevert).toHaveBeenCalledTimes(2);
});

test('a notice that comes while somebody writes is closed by no word', async () => {
  function Committing() {
    const [isOpen, setOpen] = useState(false);
    return (
      <>
        <input aria-label="Text" onInput={({ currentTarget: { value } }) => value === 'one' && setOpen(true)} />
        <Dialog open={isOpen} onOpenChange={setOpen}>
          <DialogContent>
            <DialogTitle>Unable to commit</DialogTitle>
            <Button onClick={() => setOpen(false)}>Understood</Button>
          </DialogContent>
        </Dialog>
      </>
    );
  }
  await render(<Committing />);
  // Time stands still except where the test moves it, so the gaps between the keys are the same
  // however slowly it runs.
  const now = performance.now();
  // Keys come in time on any machine.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(now);
  // Registered before the first key, so the real clock comes back even if a check below fails.
  onTestFinished(() => clock.mockRestore());
  await page.getByLabelText('Text').click();
  clock.mockReturnValue(now + 500);
  await userEvent.keyboard('one');
  const notice = page.getByRole('dialog', { name: 'Unable to commit' });
  // Enter on this button would close the notice, so what keeps it open from here on is only how
  // the popup treats the keys.
  await expect.element(notice.getByRole('button', { name: 'Understood' })).toHaveFocus();
  // Nor by an arrow that leads through the lines of the text, or calls the last message back.
  const words: [at: number, keys: string][] = [
    [1400, '{ArrowUp}{Enter}'],
    [2300, '{ArrowDown}{Enter}'],
    [2300, 'two three{Enter}'],
    [3200, '{ArrowUp}{Enter}'],
  ];
  // Counted from the start, the keys come at 500, 1400, 2300, 2300 and 3200: either 900 ms after
  // those before or at the same moment. The check runs after each entry, so it shows which of them
  // closed the notice.
  for (const [at, keys] of words) {
    clock.mockReturnValue(now + at);
    await userEvent.keyboard(keys);
    await expect.element(notice).not.toHaveAttribute('data-closed');
  }
  // Who presses arrows again and again has looked up by then.
  clock.mockReturnValue(now + 3400);
  // Only 200 ms after the last arrow, at 3400 against 3200, another one follows, and this time
  // Enter is taken as an answer.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(notice).not.toBeInTheDocument();
});

test('a click reaches what lies behind a dialog as soon as that closes, and not once it has faded', async () => {
  let clicks = 0;
  await render(
    <>
      <Button className="fixed top-0 left-0" onClick={() => (clicks += 1)}>
        Files
      </Button>
      <Dialog defaultOpen>
        <DialogContent>
          <DialogTitle>Session</DialogTitle>
        </DialogContent>
      </Dialog>
    </>,
  );
  const close = page.getByRole('button', { name: 'Close' });
  await expect.element(close).toBeVisible();
  // A direct click with `flushSync` has the closed state in the document before the next line,
  // while the fade still runs. Waiting for anything here would let the fade end and prove nothing.
  flushSync(() => (close.element() as HTMLElement).click());
  // Finds what a pointer would meet at that point. The overlay takes no pointer events once it is
  // closed, so this is the Files button; otherwise the overlay would get the click and the count
  // would stay 0.
  (document.elementFromPoint(8, 8) as HTMLElement).click();
  expect(clicks).toBe(1);
});
