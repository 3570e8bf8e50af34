/*
 * Joins the status query with the connect, disconnect and retry mutations into what a switch
 * needs: its presentation, whether it can be used, and its handlers. The pending action is
 * considered along with the last known status, so the switch reacts before a new status has been
 * read.
 */
import { useTrackEvent } from '@vorn/kernel/react';
import { LOCAL_INFERENCE_TELEMETRY_EVENTS, type ModelServerStatus } from '../../contracts';
import { useLocalInferenceMutation, useLocalInferenceQuery } from '../client/localInferenceQueries';
import { describeServerStatus } from '../status/describeServerStatus';

const IN_BETWEEN: readonly ModelServerStatus['status'][] = ['preparing-runtime', 'starting', 'stopping'];

/** The server's status, and what switches it. */
export function useServerSwitch() {
  const { data: status, isPending, isFetching, error, refetch } = useLocalInferenceQuery('status');
  const connect = useLocalInferenceMutation('connect', ['status']);
  const disconnect = useLocalInferenceMutation('disconnect', ['status']);
  const retry = useLocalInferenceMutation('retry', ['status']);
  const track = useTrackEvent();

  const pendingAction = connect.isPending
    ? 'starting'
    : disconnect.isPending
      ? 'stopping'
      : retry.isPending
        ? 'retrying'
        : undefined;
  // The server can be changing state while no mutation of this hook is pending, so the status has
  // to disable the switch too.
  const isInBetween = status !== undefined && IN_BETWEEN.includes(status.status);
  return {
    status,
    isPending,
    presentation: describeServerStatus({ status, pendingAction, isPending, hasFailed: error !== null }),
    isDisabled: isPending || error !== null || pendingAction !== undefined || isInBetween,
    /** Why the server does not run. */
    problem: status?.status === 'error' ? status.message : error?.message,
    isRetrying: retry.isPending,
    canRetry: !retry.isPending && !isFetching,
    switchTo(isOn: boolean) {
      const { serverStarted, serverStopped } = LOCAL_INFERENCE_TELEMETRY_EVENTS;
      (isOn ? connect : disconnect).mutate(undefined, { onSuccess: () => track(isOn ? serverStarted : serverStopped) });
    },
    tryAgain() {
      // A server that reports an error is retried; in other cases, such as a failed query, the
      // status is just read again.
      if (status?.status === 'error') retry.mutate(undefined);
      else void refetch();
    },
  };
}
