/*
 * Types, pastes and clicks in the terminals of a running program and checks that input reaches the
 * right shell once and in order. A terminal is a page of its own in a frame, so the keyboard has
 * two sides: the window's active element and whether the frame's document has the focus. Each test
 * starts its own program, creates a session through callMain, selects it, and opens a terminal
 * with Control+Backquote. Results are read from the rows that xterm draws, mostly by polling,
 * since the shell and the drawing take their own time.
 */
import { once } from 'node:events';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { removeFolder } from '@vorn/desktop-shell/testing';
import type { Page } from 'playwright-core';
import { expect, it, onTestFinished, vi } from 'vitest';
import { callMain, runProgram } from '../support/runProgram';

it('what is pasted for a terminal that still opens reaches its shell as a paste, between the letters', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'vorn-shell-'));
  // The folder is also the program's data folder. This runs after the test's finally block, when
  // the program has stopped.
  onTestFinished(() => removeFolder(folder));
  // One that takes its time to ask for pastes, and shows what it gets.
  const shell = join(folder, 'sh');
  // Raw mode without echo keeps the terminal device from showing or changing the input. What comes
  // during the second of sleep comes too early. Then the shell asks for marked pastes with ?2004h,
  // and cat -v makes control characters visible: escape as ^[ and carriage return as ^M.
  const script = String.raw`stty raw -echo; sleep 1; printf '\033[?2004h$ '; exec cat -v`;
  writeFileSync(shell, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  const options = { dataFolder: folder, environment: { VORN_SKIP_ONBOARDING: '1', SHELL: shell } };
  // Puts two lines on the clipboard by cutting them from a field made for this. The field takes
  // the keyboard and loses it again when it is removed, so this has to come before the step that
  // gives the terminal the keyboard.
  const copyLines = (page: Page) =>
    page.evaluate(() => {
      const field = document.body.appendChild(document.createElement('textarea'));
      field.value = 'two\nthree';
      field.select();
      document.execCommand('cut');
      field.remove();
    });
  let program = await runProgram(options);
  try {
    const { page } = program;
    await callMain(page, 'vorn.work-sessions/work-sessions', 'create', { title: 'Shell' });
    await page.getByText('Shell', { exact: true }).click();
    await copyLines(page);
    await page.keyboard.press('Control+Backquote');
    // Nothing is awaited after the shortcut, so letters and paste arrive while the terminal still
    // opens and the shell still sleeps.
    await page.keyboard.type('one ');
    await page.keyboard.press('Control+Shift+V');
    await page.keyboard.type(' four');
    const screen = page.frameLocator('#terminal-frame').locator('.xterm-rows');
    // ^[[200~ and ^[[201~ are the marks around a paste, and the line break in it arrives as ^M.
    // The marks lie between "one " and " four", so the paste neither overtook the letters nor lost
    // its marks by coming before the shell asked for them.
    await expect.poll(() => screen.innerText()).toContain('$ one ^[[200~two^Mthree^[[201~ four');
    // Whatever gives the frame the keyboard lets the window pass the first keys on, also those that write nothing, and pastes.
    await page.evaluate(() => document.querySelector<HTMLElement>('#terminal-frame')?.focus());
    // Alt alone writes nothing. The others give ^[b, ^[[21~, ^[[1;5D and ^[[5~, then the marked
    // paste. The Q at the end shows that a plain letter does not overtake the paste.
    for (const key of ['Alt', 'Alt+b', 'F10', 'Control+ArrowLeft', 'PageUp', 'Control+Shift+V', 'Q'])
      await page.keyboard.press(key);
    await expect.poll(() => screen.innerText()).toContain('four^[b^[[21~^[[1;5D^[[5~^[[200~two^Mthree^[[201~Q');
    await page.keyboard.press('Alt');
    expect(await page.getByRole('menu').count()).toBe(0);

    // The next shell has to ask for pastes, too, whatever the history above it says.
    await program.stop();
    // The same data folder, so the session and what its terminal showed are there again.
    program = await runProgram(options);
    await copyLines(program.page);
    await program.page.getByText('Shell', { exact: true }).click();
    const next = program.page.frameLocator('#terminal-frame');
    await next.locator('.xterm-screen').click();
    await program.page.keyboard.press('Control+Shift+V');
    // In the first run the prompt was followed by "one", so a paste right behind "$ " can only be
    // from the new shell.
    await expect.poll(() => next.locator('.xterm-rows').innerText()).toContain('$ ^[[200~two^Mthree^[[201~');
  } finally {
    await program.stop();
  }
});

it('all letters can be typed in a terminal where no language is set, as in containers', async () => {
  // Bash goes by these variables when it edits a line. Without UTF-8 it would take "ö" and "ß",
  // two bytes each, for separate characters.
  const environment = { VORN_SKIP_ONBOARDING: '1', SHELL: '/bin/bash', LANG: '', LC_ALL: '', LC_CTYPE: '' };
  const program = await runProgram({ environment });
  try {
    const { page } = program;
    await callMain(page, 'vorn.work-sessions/work-sessions', 'create', { title: 'Shell' });
    await page.getByText('Shell', { exact: true }).click();
    await page.keyboard.press('Control+Backquote');
    const terminal = page.frameLocator('#terminal-frame');
    // Only a shell that is there reads the letters by itself.
    await expect.poll(() => terminal.locator('.xterm-rows').innerText()).toMatch(/[$#]/);
    // Playwright would insert what stands on no American keyboard, and not press a key for it.
    const keyboard = await page.context().newCDPSession(page);
    for (const key of 'echo Größe') {
      // The text makes the key write its letter; without it the page would only hear of a key
      // going down.
      await keyboard.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text: key });
      await keyboard.send('Input.dispatchKeyEvent', { type: 'keyUp', key });
    }
    // Enter is not pressed, so what stands there is the line as bash itself shows it while it is
    // edited.
    await expect.poll(() => terminal.locator('.xterm-rows').innerText()).toContain('echo Größe');
  } finally {
    await program.stop();
  }
});

it('a terminal takes the keyboard, keeps it after a right click, and its menu copies and pastes', async () => {
  const program = await runProgram({ environment: { VORN_SKIP_ONBOARDING: '1', SHELL: '/bin/sh' } });
  try {
    const { page } = program;
    const created = await callMain(page, 'vorn.work-sessions/work-sessions', 'create', { title: 'Shell' });
    expect(created.ok).toBe(true);
    await page.getByText('Shell', { exact: true }).click();
    await page.keyboard.press('Control+Backquote');
    const screen = page.frameLocator('#terminal-frame').locator('.xterm-rows');
    // Not through a locator of the frame: that would give the keyboard to the terminal itself. Who types before the
    // shell is there loses no letter, and none comes twice.
    await page.locator('#terminal-frame').waitFor({ state: 'attached' });
    // These are 22 characters at 40 ms, so typing takes almost a second and goes on while the
    // terminal opens and takes over the keyboard.
    await page.keyboard.type('clear; echo alpha beta', { delay: 40 });
    await page.keyboard.press('Enter');
    // Without the m flag the output has to be at the very top. A lost or doubled letter would
    // spoil "clear" or "echo", and the first row would read differently.
    await expect.poll(() => screen.innerText()).toMatch(/^alpha beta/);

    // The keyboard itself goes over as soon as nobody types.
    await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe('terminal-frame');
    // The mouse works in coordinates of the window, so the place of the frame is added to
    // positions inside it.
    const { x, y } = (await page.locator('#terminal-frame').boundingBox()) ?? { x: 0, y: 0 };
    // Selects one word in the first row. The paste further down shows that it was "beta".
    await page.mouse.dblclick(x + 60, y + 17);
    await page.mouse.click(x + 60, y + 17, { button: 'right' });
    await page.getByRole('menuitem', { name: 'Copy Ctrl+Shift+C' }).click();
    await page.getByRole('menu').waitFor({ state: 'detached' });
    // The closing menu gives the keyboard back in its own time, and points typed before that may
    // go elsewhere. So a point is typed in each round until some stand behind the prompt, however
    // many that takes.
    await expect
      .poll(async () => {
        await page.keyboard.type('.');
        return screen.innerText();
      })
      .toMatch(/[#$] \.+/);
    await page.mouse.click(x + 300, y + 200, { button: 'right' });
    await page.getByRole('menuitem', { name: 'Paste Ctrl+Shift+V' }).click();
    // The pasted word follows the last of those points directly.
    await expect.poll(() => screen.innerText()).toMatch(/\.beta/);
    await page.mouse.click(x + 300, y + 200, { button: 'right' });
    await page.getByRole('menuitem', { name: 'Select All' }).click();
    await page.frameLocator('#terminal-frame').locator('.xterm-selection div').first().waitFor();

    // Who comes back from another session writes on.
    await callMain(page, 'vorn.work-sessions/work-sessions', 'create', { title: 'Elsewhere' });
    await page.getByText('Elsewhere', { exact: true }).click();
    await page.locator('#terminal-frame').waitFor({ state: 'hidden' });
    await page.getByText('Shell', { exact: true }).click();
    await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe('terminal-frame');

    // Its cursor blinks without a running animation, for which the browser would draw all the time.
    const blinking = page.frameLocator('#terminal-frame').locator('.cursor-away .xterm-cursor-blink');
    const states = await blinking.evaluate((cursor) => cursor.getAnimations().map(({ playState }) => playState));
    // Exactly one animation, and it is paused. An empty list would fail as well, so the check
    // cannot pass because the cursor was not animated at all.
    expect(states).toEqual(['paused']);

    // Behind another tab it has nothing for the Tab key, which leads on from the end of the page to its beginning.
    const hasKeyboard = (name: string) =>
      expect
        .poll(() => page.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.textContent))
        .toBe(name);
    await page.keyboard.press('Control+Shift+T');
    await hasKeyboard('Tab type');
    await page.keyboard.type('Browser');
    await page.keyboard.press('Enter');
    await hasKeyboard('URL');
    await page.keyboard.press('Tab');
    await hasKeyboard('Browser menu');
    await page.keyboard.press('Tab');
    await hasKeyboard('New session');
    await page.keyboard.press('Tab');
    await hasKeyboard('Search');
  } finally {
    await program.stop();
  }
});

it('who leaves a terminal for a new session writes and sends there at once', async () => {
  const program = await runProgram({ environment: { VORN_SKIP_ONBOARDING: '1', SHELL: '/bin/sh' } });
  try {
    const { page } = program;
    await callMain(page, 'vorn.work-sessions/work-sessions', 'create', { title: 'Shell' });
    await page.getByText('Shell', { exact: true }).click();
    await page.keyboard.press('Control+Backquote');
    await page.frameLocator('#terminal-frame').locator('.xterm-screen').click();
    await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe('terminal-frame');
    // The page of the terminal goes with this click, and can no longer say what it has heard.
    await page.getByText('New session', { exact: true }).click();
    await expect.poll(() => page.evaluate(() => document.activeElement?.ariaLabel)).toBe('Message input');
    await page.keyboard.type('hello');
    await page.keyboard.press('Enter');
    // The answer repeats the message, so it proves both that every letter went into the field and
    // that Enter sent it.
    await page.getByText('You said: hello').waitFor();
  } finally {
    await program.stop();
  }
});

it('letters typed while the keyboard goes over to a new terminal arrive once and in order', async () => {
  const program = await runProgram({ environment: { VORN_SKIP_ONBOARDING: '1', SHELL: '/bin/sh' } });
  try {
    const { page } = program;
    const created = await callMain(page, 'vorn.work-sessions/work-sessions', 'create', { title: 'Shell' });
    await page.getByText('Shell', { exact: true }).click();
    await page.keyboard.press('Control+Backquote');
    // Goes to the terminal ahead of the rest, so that the alphabet typed later becomes the
    // argument of this command.
    await page.keyboard.type('echo ');
    await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe('terminal-frame');
    await page.evaluate(() => {
      // A menu that closes gives the keyboard back. It waits beside the terminal until the next frame, here behind a letter.
      const { requestAnimationFrame } = window;
      const frames: FrameRequestCallback[] = [];
      // Holds back what the page wants to do in the next frame, so the keyboard stays halfway
      // until a letter is pressed. The new length of the list serves as the number that the caller
      // expects.
      window.requestAnimationFrame = (run) => frames.push(run);
      const frame = document.querySelector<HTMLIFrameElement>('#terminal-frame')!;
      frame.focus();
      // Completes the change in the middle of a key press: the keyboard goes to the frame, the
      // real function is put back, and what was held is handed to it.
      const goOver = () => {
        document.querySelector<HTMLElement>('#terminal-view')!.blur();
        frame.contentWindow!.focus();
        window.requestAnimationFrame = requestAnimationFrame;
        frames.forEach(requestAnimationFrame);
        // What this window still has to pass on comes late.
        for (const end = performance.now() + 200; performance.now() < end;);
      };
      // Runs for the first letter alone and before listeners further down the page. That letter
      // still belongs to the window, while the following ones can reach the frame directly, and
      // this is where letters could swap places.
      window.addEventListener('keydown', goOver, { capture: true, once: true });
    });
    const terminal = page.frameLocator('#terminal-frame');
    // Makes sure that the first letter meets the window and not the frame.
    await expect.poll(() => terminal.locator('body').evaluate(() => document.hasFocus())).toBe(false);
    // Nobody waits for one key before pressing the next.
    await Promise.all('abcdefghijklmnopqrstuvwxyz'.split('').map((letter) => page.keyboard.press(letter)));
    await page.keyboard.press('Enter');
    const screen = terminal.locator('.xterm-rows');
    // The row of the command begins with the prompt, so only the output can be a row with nothing
    // but the alphabet. A letter that is missing, doubled or misplaced breaks the match.
    await expect.poll(() => screen.innerText()).toMatch(/^abcdefghijklmnopqrstuvwxyz$/m);

    // Who clicks from one terminal into another has that one in front, and the keyboard does not leave it for a moment.
    const { id: workSessionId } = (created as { value: { id: string } }).value;
    const kind = 'vorn.terminal/terminal';
    await callMain(page, 'vorn.work-sessions/panes', 'open', { workSessionId, kind });
    const tab = (title: string) => page.locator('[data-pane-tab]').filter({ hasText: title });
    await tab('Terminal 2').click();
    const inFront = () => page.locator('[data-pane-tab][data-active]').innerText();
    await expect.poll(inFront).toBe('Terminal 2');
    // The frames share one id, so from here on they are told apart by their order in the document.
    await expect
      .poll(() => page.evaluate(() => document.activeElement === document.querySelectorAll('#terminal-frame')[1]))
      .toBe(true);
    const [first, second] = [0, 1].map((index) => page.frameLocator('#terminal-frame').nth(index).locator('body'));
    // Set while the second terminal has the keyboard, so it records nothing but a loss after the
    // click into the first.
    await first?.evaluate(() => addEventListener('blur', () => Object.assign(window, { hasLeft: true })));
    await page.locator('#terminal-frame').first().click();
    await expect.poll(inFront).toBe('Terminal 1');
    // A line break in typed text is pressed as Enter.
    await page.keyboard.type('echo here\n');
    await expect.poll(() => first?.locator('.xterm-rows').innerText()).toMatch(/^here$/m);
    expect(await first?.evaluate(() => 'hasLeft' in window)).toBe(false);

    // Who clicks elsewhere while the window is busy, and types at once, writes there and not in the terminal that was left.
    await callMain(page, 'vorn.work-sessions/panes', 'open', { workSessionId, kind: 'vorn.chat/agent' });
    const composer = page.getByRole('textbox', { name: /message/i });
    await composer.waitFor();
    await page.locator('#terminal-frame').first().click();
    await expect.poll(() => first?.evaluate(() => document.hasFocus())).toBe(true);
    // Stays behind the prompt without Enter, as a mark. If one of the later letters went to the
    // terminal, it would stand behind this "t".
    await page.keyboard.type('t');
    await expect.poll(() => first?.locator('.xterm-rows').innerText()).toMatch(/[#$] t\s*$/);
    // Moves the mouse there beforehand, so that the press below needs no movement while the window
    // is busy.
    await composer.hover();
    await first?.evaluate(() => new Promise(requestAnimationFrame));
    // The timer lets this call return before the window blocks for 300 ms. The press and the
    // letters then pile up and are handled after it.
    await page.evaluate(() => {
      setTimeout(() => {
        for (const end = performance.now() + 300; performance.now() < end;);
      });
    });
    // Sent together, because awaiting the press would mean waiting until the window is free again,
    // and nothing would be typed in between.
    await Promise.all([page.mouse.down(), ...'words'.split('').map((letter) => page.keyboard.press(letter))]);
    await page.mouse.up();
    await expect.poll(() => composer.innerText()).toBe('words');
    expect(await first?.locator('.xterm-rows').innerText()).toMatch(/[#$] t\s*$/);

    // Who clicks into one whose page still loads, and types at once, writes there.
    let load = () => {};
    // The function given to a promise runs at once, so "load" is already the real one when it is
    // called below.
    const isTime = new Promise<void>((resolve) => (load = resolve));
    // Holds back the page of the next terminal until load() is called, so that the click and the
    // typing surely come before it.
    await page.route('http://terminal.localhost/**', async (route) => {
      await isTime;
      await route.continue();
    });
    await callMain(page, 'vorn.work-sessions/panes', 'open', { workSessionId, kind });
    await expect.poll(inFront).toBe('Terminal 3');
    // Takes the keyboard away from the new terminal, so that the click on it has to bring it back.
    await composer.click();
    await page.locator('#terminal-frame').nth(2).locator('..').click();
    await page.keyboard.type('echo soon\n');
    load();
    const third = page.frameLocator('#terminal-frame').nth(2).locator('.xterm-rows');
    await expect.poll(() => third.innerText()).toMatch(/^soon$/m);
    // The terminal pages are no longer intercepted from here on.
    await page.unrouteAll();

    // One that gets the keyboard shows its output at once, however long the others would keep it waiting.
    await page.locator('#terminal-frame').nth(1).click();
    await expect.poll(inFront).toBe('Terminal 2');
    await expect.poll(() => second?.evaluate(() => document.hasFocus())).toBe(true);
    // The second shell checks every tenth of a second for this file, so the test decides when its
    // output comes: after another terminal is in front.
    const gate = join(program.dataFolder, 'gate');
    await page.keyboard.type(`while [ ! -e '${gate}' ]; do sleep 0.1; done; echo shown at last\n`);
    await expect.poll(() => second?.locator('.xterm-rows').innerText()).toContain('while');
    await page.locator('#terminal-frame').first().click();
    // Takes the lock "draw" with a promise that never settles, so it is not released while this
    // page lives. The void keeps the test from waiting for it.
    await first?.evaluate(() => void navigator.locks.request('draw', () => new Promise(() => {})));
    // Somebody has just typed there, for which its output would not wait.
    await second?.evaluate(() => void Object.assign(window, { terminalUsedAt: 0 }));
    writeFileSync(gate, '');
    // One waiting request means that the second terminal has its output and is held up by the
    // lock. Clicking earlier would not test the waiting.
    await expect.poll(() => first?.evaluate(async () => (await navigator.locks.query()).pending?.length)).toBe(1);
    await page.locator('#terminal-frame').nth(1).click();
    // The lock is still taken here, so the text can only appear if the terminal stops waiting for
    // it.
    await expect.poll(() => second?.locator('.xterm-rows').innerText()).toMatch(/^shown at last/m);
  } finally {
    await program.stop();
  }
});

it('a terminal is read out where the desktop has a screen reader', async () => {
  const tools = mkdtempSync(join(tmpdir(), 'vorn-read-out-'));
  onTestFinished(() => removeFolder(tools));
  // Stands in for gdbus: it says true when the arguments end in ScreenReaderEnabled and fails for
  // any other question.
  const answer = '#!/bin/sh\ncase "$*" in *ScreenReaderEnabled) echo "(<true>,)" ;; *) exit 1 ;; esac\n';
  writeFileSync(join(tools, 'gdbus'), answer, { mode: 0o755 });
  // The folder comes first in PATH, so this gdbus is found before one of the system.
  const environment = { VORN_SKIP_ONBOARDING: '1', SHELL: '/bin/sh', PATH: `${tools}:${process.env.PATH}` };
  const program = await runProgram({ environment });
  try {
    const { page } = program;
    await callMain(page, 'vorn.work-sessions/work-sessions', 'create', { title: 'Shell' });
    await page.getByText('Shell', { exact: true }).click();
    await page.keyboard.press('Control+Backquote');
    await page.locator('#terminal-frame').waitFor({ state: 'attached' });
    await page.keyboard.type('echo $((6 * 7))', { delay: 40 });
    await page.keyboard.press('Enter');
    // With a screen reader xterm keeps its rows as list items beside the drawn ones. The typed
    // line has 6 and 7 in it but not 42, so this is the output.
    await page.frameLocator('#terminal-frame').getByRole('listitem').getByText('42', { exact: true }).waitFor();
  } finally {
    await program.stop();
  }
});

it('a file that a program names by its address opens, and has the keyboard', async () => {
  // The space in the name is on purpose: it becomes %20 in the address, and the program has to
  // turn it back to find the file.
  const folder = mkdtempSync(join(tmpdir(), 'vorn file '));
  onTestFinished(() => removeFolder(folder));
  const place = `${pathToFileURL(join(folder, 'a.txt')).href}:2:3`;
  writeFileSync(join(folder, 'a.txt'), 'first\nsecond\n');
  // The first line has the address as plain text. The second has the word "named" as a terminal
  // link, where the address is in the control sequence and not on the screen.
  writeFileSync(join(folder, 'said'), `${place}\n\x1b]8;;${place}\x1b\\named\x1b]8;;\x1b\\\n`);
  const program = await runProgram({ environment: { VORN_SKIP_ONBOARDING: '1', SHELL: '/bin/sh' } });
  try {
    const { page } = program;
    const folders = [{ path: folder, isPrimary: true }];
    const workspace = await callMain(page, 'vorn.work-sessions/workspaces', 'create', { folders });
    const { id: workspaceId } = (workspace as { value: { id: string } }).value;
    await callMain(page, 'vorn.work-sessions/work-sessions', 'create', { workspaceId, title: 'Shell' });
    await page.getByText('Shell', { exact: true }).click();
    await page.keyboard.press('Control+Backquote');
    await page.locator('#terminal-frame').waitFor({ state: 'attached' });
    await page.keyboard.type('clear; cat said\n', { delay: 40 });
    const screen = page.frameLocator('#terminal-frame').locator('.xterm-rows');
    const editor = page.locator('diffs-container');
    const tab = page.locator('[data-pane-tab]').filter({ hasText: 'a.txt' });
    for (const text of ['file:', 'named']) {
      const link = screen.getByText(text).first();
      // The terminal may draw its lines anew just then.
      await vi.waitFor(() => link.click({ position: { x: 20, y: 8 }, force: true }));
      await tab.waitFor();
      // The keyboard has to move from the terminal's frame to the editor, not just the tab come
      // up.
      await expect.poll(() => editor.evaluate((view) => document.activeElement === view)).toBe(true);
      // Closed again, or the second link would find the tab of the first and pass without opening
      // anything.
      await tab.getByRole('button', { name: /^Close/ }).click();
      await tab.waitFor({ state: 'detached' });
    }
  } finally {
    await program.stop();
  }
});

it('the program ends with its window, also while a terminal runs another one: nobody could answer a question', async () => {
  const program = await runProgram({ environment: { VORN_SKIP_ONBOARDING: '1', SHELL: '/bin/sh' } });
  try {
    const { page } = program;
    await callMain(page, 'vorn.work-sessions/work-sessions', 'create', { title: 'Shell' });
    await page.getByText('Shell', { exact: true }).click();
    await page.keyboard.press('Control+Backquote');
    const screen = page.frameLocator('#terminal-frame').locator('.xterm-rows');
    await page.locator('#terminal-frame').waitFor({ state: 'attached' });
    // cat gets no input and does not end by itself, so the shell is still running a program when
    // the quitting is tried.
    await page.keyboard.type('clear; echo busy; cat');
    await page.keyboard.press('Enter');
    await expect.poll(() => screen.innerText()).toMatch(/^busy/);
    await callMain(page, 'kernel/app', 'quit');
    // As long as there is a window, quitting asks first. Cancel leaves the program and cat running
    // for the second way out.
    await page.getByRole('alertdialog', { name: 'Quit Vorn Zudovuz?' }).getByRole('button', { name: 'Cancel' }).click();

    // Listens before the page closes, as the program may end faster than close() returns.
    const ended = once(program.process, 'exit');
    await page.close();
    // Code 0 and no signal: it ended by itself, without a question that nobody could see.
    expect(await ended).toEqual([0, null]);
  } finally {
    await program.stop();
  }
});
