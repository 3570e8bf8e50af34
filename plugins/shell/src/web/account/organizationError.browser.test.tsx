/*
 * Follows one error through being dismissed and through a second switch that fails alike.
 */
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useDismissibleOrganizationError } from './useDismissibleOrganizationError';

test('a dismissed error comes back when the next switch fails with the same words', async () => {
  const error = { message: 'No', organizationId: 'org' };
  const { result, rerender, act } = await renderHook(
    (isSwitching: boolean | undefined) => useDismissibleOrganizationError({ ...error }, isSwitching ?? false),
    { initialProps: false },
  );
  await act(() => result.current?.dismiss());
  await rerender(false);
  expect(result.current).toBeNull();
  await rerender(true);
  await rerender(false);
  expect(result.current).toMatchObject(error);
});
