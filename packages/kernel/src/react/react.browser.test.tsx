/*
 * Runs the React hooks and views of the kernel in a browser, against a kernel that is started anew
 * for each test. The tests render small components, change something through the kernel or by drag
 * events, and wait for the page to show it. Where a view must rest, a spy in the component's body
 * is cleared after the first draw, a frame is awaited, and the spy must still be untouched.
 */
import { lateView } from '@vorn/ui';
import { type ComponentType, lazy } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { z } from 'zod';
import { kernelCommandPoint } from '../builtin/commands';
import { kernelRootPoint, kernelWindowType } from '../builtin/windows';
import { defineDomainObject } from '../definitions/domainObjects';
import { createRendererKernel } from '../window/createRendererKernel';
import {
  ContributionView,
  KernelProvider,
  useContributions,
  useDomainState,
  useObjectRefDrag,
  useObjectRefDrop,
} from './index';

/**
 * The id is already qualified: the plugin's id `a.x` and the manifest's `counter`, joined by a
 * slash.
 */
const counter = defineDomainObject({
  id: 'a.x/counter',
  home: 'renderer',
  state: z.object({ items: z.array(z.number()) }),
});

/**
 * Its one plugin registers nothing itself, so each test provides objects and adds contributions in
 * the name of `a.x`.
 */
const startKernel = async () => {
  const kernel = createRendererKernel({
    windowId: 'main',
    platform: 'linux',
    registrations: [
      {
        source: 'bundled',
        definitions: { domainObjects: [counter] },
        manifest: {
          manifestVersion: 1,
          id: 'a.x',
          displayName: 'X',
          version: '1.0.0',
          domainObjects: [{ id: 'counter', home: 'renderer' }],
        },
        entry: { register: () => {} },
      },
    ],
  });
  await kernel.activate();
  return kernel;
};
let kernel: Awaited<ReturnType<typeof startKernel>>;
// Tests leave objects and contributions behind in the kernel, so sharing one would let them affect
// each other.
beforeEach(async () => {
  kernel = await startKernel();
});

test('a view follows an object through its withdrawal, and rests while what it reads stays the same', async () => {
  const provide = (items: number[]) =>
    kernel.domainObjects.provide('a.x', counter, { initialState: { items }, methods: {} });
  const drawn = vi.fn();
  function Even() {
    // A new list each time: the view has to say when two are the same.
    const even = useDomainState(
      counter,
      ({ items }) => items.filter((item) => item % 2 === 0),
      (a, b) => String(a) === String(b),
    );
    drawn();
    return <output>{even ? `Even: ${even.join(' ')}` : 'Nothing'}</output>;
  }
  await render(
    <KernelProvider kernel={kernel} as="a.x">
      <Even />
    </KernelProvider>,
  );
  await expect.element(page.getByText('Nothing')).toBeVisible();
  // The view was mounted before the object existed, so this also shows that it hears of an object
  // provided later.
  const { provider, withdraw } = provide([1, 2]);
  await expect.element(page.getByText('Even: 2')).toBeVisible();
  drawn.mockClear();
  // Both [1, 2] and [2, 3, 5] filter to [2]. The lists differ by identity, but the equality given
  // above compares them as the string "2".
  provider.setState({ items: [2, 3, 5] });
  // Gives a draw the time to happen; checked at once, the spy could look untouched merely because
  // the draw was still to come.
  await new Promise(requestAnimationFrame);
  expect(drawn).not.toHaveBeenCalled();
  // Withdrawing drops the cached handle, so the view has to pick up a new one when the object is
  // provided again below.
  withdraw();
  await expect.element(page.getByText('Nothing')).toBeVisible();
  provide([4]);
  await expect.element(page.getByText('Even: 4')).toBeVisible();
});

test('a selector that makes a new list each time does not draw for ever', async () => {
  kernel.domainObjects.provide('a.x', counter, { initialState: { items: [1, 2] }, methods: {} });
  // No equality is given, so lists are compared by `Object.is`. The selector is a new function at
  // each draw, but within one draw the hook selects once for each state, and repeated reads get
  // the same list. That lets the view settle on `2 4`.
  const Doubled = () => (
    <output>{useDomainState(counter, ({ items }) => items.map((item) => item * 2))?.join(' ')}</output>
  );
  await render(
    <KernelProvider kernel={kernel}>
      <Doubled />
    </KernelProvider>,
  );
  await expect.element(page.getByText('2 4')).toBeVisible();
});

test('a list of contributions rests while another point changes', async () => {
  const drawn = vi.fn();
  function Commands() {
    const commands = useContributions(kernelCommandPoint);
    drawn();
    return <output>{commands.map(({ metadata }) => metadata.title)}</output>;
  }
  await render(
    <KernelProvider kernel={kernel}>
      <Commands />
    </KernelProvider>,
  );
  drawn.mockClear();
  const { extensions } = kernel.sdkFor('a.x');
  // The same definition under another id: the change is told for `kernel/root`, and the hook
  // passes on only those for its own point.
  extensions.add({ ...kernelCommandPoint, id: 'kernel/root' }, { id: 'r', title: '' }, () => {});
  await new Promise(requestAnimationFrame);
  expect(drawn).not.toHaveBeenCalled();
  // Proves that the subscription is alive, so the silence before did not come from a view that
  // hears nothing.
  extensions.add(kernelCommandPoint, { id: 'c', title: 'Go' }, () => {});
  await expect.element(page.getByText('Go')).toBeVisible();
});

test('a dragged reference reaches only targets that accept its type', async () => {
  const dropped: unknown[] = [];
  const refs = [
    { type: 'a.x/File', id: '/f' },
    { type: kernelWindowType.id, id: 'w1' },
  ];
  const Source = () => <div {...useObjectRefDrag(refs)} role="group" aria-label="Source" />;
  function Target({ name, accepts }: { name: string; accepts: string[] }) {
    const { isOver, props } = useObjectRefDrop({ accepts, onDrop: (given) => void dropped.push([name, given]) });
    return (
      <div {...props} role="group" aria-label={name} data-over={isOver}>
        <b>{name} inside</b>
      </div>
    );
  }
  await render(
    <KernelProvider kernel={kernel}>
      <Source />
      <Target name="Windows" accepts={[kernelWindowType.id]} />
      <Target name="Folders" accepts={['a.x/folder']} />
    </KernelProvider>,
  );
  const dataTransfer = new DataTransfer();
  const boxOf = (name: string) => page.getByRole('group', { name });
  // All events share one `dataTransfer`, as in a real drag, so what the source writes reaches the
  // targets. The result tells whether the handler prevented the default, which is how an element
  // accepts a drag; this needs `cancelable`.
  const fire = (name: string, type: string, relatedTarget?: Element) => {
    const event = new DragEvent(type, { dataTransfer, relatedTarget, bubbles: true, cancelable: true });
    boxOf(name).element().dispatchEvent(event);
    return event.defaultPrevented;
  };
  fire('Source', 'dragstart');
  // The JSON comes first, then one marker for each type. `a.x/File` shows up in lower case.
  expect(Array.from(dataTransfer.types)).toEqual([
    'application/x-vorn-object-refs+json',
    'application/x-vorn-ref-type;a.x/file',
    'application/x-vorn-ref-type;kernel/window',
  ]);
  expect(fire('Windows', 'dragenter')).toBe(true);
  // The pointer moves onto a child of the target, which is still within it, so the highlight has
  // to stay.
  fire('Windows', 'dragleave', page.getByText('Windows inside').element());
  await expect.element(boxOf('Windows')).toHaveAttribute('data-over', 'true');
  expect(fire('Folders', 'dragover')).toBe(false);
  fire('Folders', 'drop');
  fire('Windows', 'drop');
  // Both references were dragged, but `Windows` gets only the one whose type it accepts, and the
  // drop on `Folders` calls nothing.
  expect(dropped).toEqual([['Windows', [refs[1]]]]);
  await expect.element(boxOf('Windows')).toHaveAttribute('data-over', 'false');
});

test('a press that moves a little is a click on the button there, also once the browser takes it for a drag', async () => {
  const onClick = vi.fn();
  const Source = () => (
    <div {...useObjectRefDrag([{ type: 'a.x/file', id: '/f' }])}>
      <button onClick={onClick} style={{ width: 200 }}>
        Open
      </button>
    </div>
  );
  await render(<Source />);
  const button = page.getByRole('button', { name: 'Open' });
  const dragBy = (distance: number) =>
    userEvent.dragAndDrop(button, button, {
      sourcePosition: { x: 4, y: 4 },
      targetPosition: { x: 4 + distance, y: 4 },
    });
  // Ten pixels are enough for the browser to start a drag, but under the reach of 16, so the end
  // of the drag dispatches the click itself.
  await dragBy(10);
  expect(onClick).toHaveBeenCalledOnce();
  // Forty pixels exceed the reach: the press is forgotten and the count stays at one.
  await dragBy(40);
  expect(onClick).toHaveBeenCalledOnce();
  // Away and back, as the browser tells of it.
  for (const [type, clientX] of Object.entries({ dragstart: 20, drag: 90, dragend: 20 })) {
    // From the start at 20, the `drag` at 90 is 70 pixels away and forgets the press. The end at
    // 20 is no distance away and would pass for a click if only the two ends were compared.
    const place = { clientX, clientY: 20, dataTransfer: new DataTransfer(), bubbles: true };
    button.element().dispatchEvent(new DragEvent(type, place));
  }
  expect(onClick).toHaveBeenCalledOnce();
});

test.each([
  ['of the kit', lateView],
  ["of React's own kind", (load: () => Promise<ComponentType>) => lazy(async () => ({ default: await load() }))],
])('a view %s whose code loads late leaves what stands beside it alone', async (_kind, late) => {
  const { extensions } = kernel.sdkFor('a.x');
  // Holds the place until the promise below is made, whose executor runs at once and puts the real
  // `resolve` here. The test thus decides when the code arrives.
  let arrive = (_view: ComponentType) => {};
  const whenLoaded = new Promise<ComponentType>((resolve) => (arrive = resolve));
  extensions.add(
    kernelRootPoint,
    { id: 'late' },
    late(() => whenLoaded),
  );
  const Views = () =>
    useContributions(kernelRootPoint).map((view) => (
      <ContributionView key={view.key} contribution={view} loading="Loading" />
    ));
  await render(
    <KernelProvider kernel={kernel}>
      <input aria-label="Beside" />
      <Views />
    </KernelProvider>,
  );
  await expect.element(page.getByText('Loading')).toBeVisible();
  // The `Suspense` inside `ContributionView` is the nearest one to the view, so only the view
  // gives way to the fallback. If it were caught further up, the input would be hidden as well.
  await expect.element(page.getByLabelText('Beside')).toBeVisible();
  arrive(() => <b>There</b>);
  await expect.element(page.getByText('Loading')).not.toBeInTheDocument();
  await expect.element(page.getByText('There')).toBeVisible();
});

test('a view whose code could not be loaded is loaded anew when the person tries again', async () => {
  const { extensions } = kernel.sdkFor('a.x');
  const load = vi.fn<() => Promise<ComponentType>>().mockRejectedValueOnce(new Error('offline'));
  extensions.add(
    kernelRootPoint,
    { id: 'late' },
    lateView(() => load()),
  );
  // The single rejection set above is used up first, so the first load fails and later ones bring
  // the view.
  load.mockResolvedValue(() => <b>There</b>);
  const Views = () =>
    useContributions(kernelRootPoint).map((view) => <ContributionView key={view.key} contribution={view} />);
  await render(
    <KernelProvider kernel={kernel}>
      <Views />
    </KernelProvider>,
  );
  // The button clears the boundary's flag and mounts the view again. `There` can only appear if
  // that calls `load` a second time instead of reusing the failed promise.
  await page.getByRole('button', { name: /Try again/ }).click();
  await expect.element(page.getByText('There')).toBeVisible();
});
