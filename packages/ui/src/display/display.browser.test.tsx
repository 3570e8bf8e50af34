/*
 * Checks small display parts in a real browser with the real stylesheet. Most tests measure boxes
 * or use the pointer and keyboard, because sizes, line breaks and navigation come from layout and
 * events and not from the markup alone. Each test renders its own parts and shares no state with
 * the others.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  Alert,
  AlertAction,
  AlertTitle,
  Avatar,
  AvatarGroup,
  AvatarGroupCount,
  Badge,
  Button,
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
  CommandText,
  ExternalLink,
  Spinner,
} from '../index';
import '../styles.css';

test("what a caller gives replaces the kit's own", async () => {
  await render(
    <>
      <Spinner aria-label="Saving" className="size-8" />
      <Button data-slot="filter" className="h-5 px-0">
        Filter
      </Button>
      <Badge render={<a href="#branch" />} className="h-8">
        main
      </Badge>
    </>,
  );
  // The class size-8 is 2rem, so 32 pixels at the usual root size of 16; the spinner's own size-4
  // would give 16.
  expect(page.getByRole('status', { name: 'Saving' }).element().getBoundingClientRect().width).toBe(32);
  const button = page.getByRole('button', { name: 'Filter' }).element();
  expect([button.getAttribute('data-slot'), button.getBoundingClientRect().height]).toEqual(['filter', 20]);
  const link = page.getByRole('link', { name: 'main' }).element();
  // The link given as render must still carry the badge's attributes, and not only its text.
  expect([link.getAttribute('data-slot'), link.getAttribute('data-variant')]).toEqual(['badge', 'default']);
  expect(link.getBoundingClientRect().height).toBe(32);
});

test('the button of an alert lies beside its words, whatever it says', async () => {
  await render(
    <Alert style={{ width: 300 }}>
      <Spinner />
      <AlertTitle>The server could not be started, because its port is in use.</AlertTitle>
      <AlertAction>
        <Button>Try another port</Button>
      </AlertAction>
    </Alert>,
  );
  // The title is too long for one line here, so it has to wrap in the room left of the button
  // instead of running under it or pushing it down.
  const words = page.getByText('The server').element().getBoundingClientRect();
  expect(words.right).toBeLessThanOrEqual(page.getByRole('button').element().getBoundingClientRect().left);
});

test.each([
  ['default', 32],
  ['sm', 24],
  ['lg', 40],
] as const)('the count after %s avatars is as large as they are', async (size, px) => {
  // Only the avatar is given a size; the count has to take its own from the group around it.
  await render(
    <AvatarGroup>
      <Avatar size={size} />
      <AvatarGroupCount>+2</AvatarGroupCount>
    </AvatarGroup>,
  );
  expect(page.getByText('+2').element().getBoundingClientRect().width).toBe(px);
});

test('an external link hands over its address and never navigates the window', async () => {
  const open = vi.fn();
  await render(
    <ExternalLink href="#elsewhere" onOpen={open}>
      Release notes
    </ExternalLink>,
  );
  const link = page.getByRole('link', { name: 'Release notes' });
  await link.click();
  await link.click({ button: 'middle' });
  // Enter reaches the link because the clicks before it left the focus there.
  await userEvent.keyboard('{Enter}');
  expect(open.mock.calls).toEqual([['#elsewhere'], ['#elsewhere'], ['#elsewhere']]);
  // Had one of the three ways navigated, the hash would now be #elsewhere.
  expect(location.hash).toBe('');
});

test('folded content is gone until its trigger opens it', async () => {
  await render(
    <Collapsible>
      <CollapsibleTrigger>Details</CollapsibleTrigger>
      <CollapsibleContent>Long error text</CollapsibleContent>
    </Collapsible>,
  );
  await expect.element(page.getByText('Long error text')).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'Details', expanded: false }).click();
  await expect.element(page.getByText('Long error text')).toBeVisible();
});

test('what has folded away is let go of, whoever still holds its box', async () => {
  await render(
    <Collapsible defaultOpen>
      <CollapsibleTrigger>Details</CollapsibleTrigger>
      <CollapsibleContent>Long error text</CollapsibleContent>
    </Collapsible>,
  );
  // The box is taken while it is still open, since no query could find it after folding.
  const box = page.getByText('Long error text').element();
  await page.getByRole('button', { name: 'Details' }).click();
  await expect.element(page.getByText('Long error text')).not.toBeInTheDocument();
  // A removed box that is still referred to would keep its whole content in memory, so it must
  // have been emptied.
  expect(box.childNodes).toHaveLength(0);
});

test('an option of a command is broken nowhere: a half of it looks like an argument', async () => {
  const command = 'npx -y server-sheet-music "--stdio" --verbose';
  const view = await render(
    <div style={{ width: '10ch', fontFamily: 'monospace', whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }}>
      <CommandText>{command}</CommandText>
    </div>,
  );
  // Wrapping options in spans must neither add nor lose a character of the command.
  expect(view.container.textContent).toBe(command);
  const options = [...view.container.querySelectorAll('span')];
  // An inline span has one client rect for each line it touches, so 1 means unbroken. With its 9
  // characters `--verbose` just fits into 10ch.
  expect(options.map((option) => [option.textContent, option.getClientRects().length])).toEqual([
    ['-y', 1],
    ['--stdio', 1],
    ['--verbose', 1],
  ]);
});
