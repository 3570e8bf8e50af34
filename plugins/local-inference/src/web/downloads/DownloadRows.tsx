/*
 * Shows a row for each download it is given, with its progress and a button to cancel. A row keeps
 * nothing of the download itself: status and percentage come with new props, and its one piece of
 * state is why a cancel failed. The rows are keyed by what identifies the artifact, so that this
 * reason stays with its row while the progress changes.
 */
import { FieldError, Progress, SettingsList, SettingsRow, Spinner, TipButton } from '@vorn/ui';
import { X } from 'lucide-react';
import { useState } from 'react';
import { messageOf } from '@vorn/kernel';
import type { DownloadRequest, ModelDownload } from '../../contracts';
import { catalogArtifactKey } from '../client/modelRecords';

interface DownloadRowsProps {
  /** Those that are under way. */
  downloads: readonly ModelDownload[];
  /**
   * Must reject when cancelling fails, as the row learns of a failure in no other way.
   */
  onCancel: (request: DownloadRequest) => Promise<unknown>;
}

function DownloadRow({ download, onCancel }: { download: ModelDownload; onCancel: DownloadRowsProps['onCancel'] }) {
  // The name may be missing, and the model's id then stands in for it.
  const { name = download.modelId, percentage, status, source, modelId, quantizationId } = download;
  const [problem, setProblem] = useState<string>();
  // Comes from the download's status, not from the click, so the button stays enabled until the
  // new status arrives.
  const isCancelling = status === 'cancelling';
  const cancel = () =>
    void onCancel({ ...(source !== undefined && { source }), modelId, quantizationId }).catch((error: unknown) =>
      setProblem(messageOf(error)),
    );
  return (
    <SettingsRow.Row role="listitem">
      <span className="grid w-4.5 flex-none place-items-center text-muted-foreground">
        <Spinner />
      </span>
      <SettingsRow.Content>
        <SettingsRow.Title className="truncate">{name}</SettingsRow.Title>
        <SettingsRow.Description className="tabular-nums">
          {isCancelling ? 'Cancelling…' : `Downloading · ${percentage}%`}
        </SettingsRow.Description>
        <Progress value={percentage} aria-label={`Download of ${name}`} className="mt-1.5" />
        <FieldError>{problem}</FieldError>
      </SettingsRow.Content>
      <SettingsRow.Actions>
        <TipButton aria-label={`Cancel download of ${name}`} disabled={isCancelling} onClick={cancel}>
          <X />
        </TipButton>
      </SettingsRow.Actions>
    </SettingsRow.Row>
  );
}

/** Models that are on their way, each with how far it has come. */
export const DownloadRows = ({ downloads, onCancel }: DownloadRowsProps) => (
  <SettingsList role="list" aria-label="Downloads">
    {downloads.map((download) => (
      <DownloadRow key={catalogArtifactKey(download)} download={download} onCancel={onCancel} />
    ))}
  </SettingsList>
);
