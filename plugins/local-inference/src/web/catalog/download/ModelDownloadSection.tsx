/*
 * Lets the user pick a quantization of a model, start or cancel its download, and ask for the
 * file's deletion once added. The caller owns the download records and the added models; local
 * state holds just the choice, the requests under way and their errors. All of these but the
 * choice are looked up by one key made from the request, so each render finds the state of the
 * quantization shown and derives the matching control from it.
 */
import { messageOf } from '@vorn/kernel';
import {
  Badge,
  Button,
  FieldError,
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
  Spinner,
  TipButton,
} from '@vorn/ui';
import { Check, Plus, RotateCw, Trash2, X } from 'lucide-react';
import { useId, useRef, useState } from 'react';
import {
  type CatalogModel,
  type CatalogQuantization,
  type DownloadRequest,
  type HardwareProfile,
  type LocalModel,
  type ModelDownload,
  quantizationTotalBytes,
} from '../../../contracts';
import { estimateModelFit } from '../../../shared/modelFit';
import { catalogArtifactKey } from '../../client/modelRecords';
import { formatGigabytes } from '../../formats';
import { ModelPerformanceCell } from '../table/ModelPerformanceCell';

export interface DownloadActions {
  downloads: readonly ModelDownload[];
  /** The models that came from a catalog, by the key of their download. */
  addedModels: ReadonlyMap<string, LocalModel>;
  onStart: (request: DownloadRequest) => Promise<unknown>;
  onCancel: (request: DownloadRequest) => Promise<unknown>;
  onDelete: (model: LocalModel) => void;
}

interface ModelDownloadSectionProps extends DownloadActions {
  source: string | undefined;
  /** May stay unnamed in requests and records. */
  defaultSource: string | undefined;
  model: CatalogModel;
  initialQuantizationId: string | undefined;
  /**
   * Undefined while nothing is known of the machine: no fit is judged then, and adding stays
   * possible.
   */
  hardware: HardwareProfile | undefined;
}

/** Runs the requests of each download, and keeps why one failed. */
function useRequests() {
  // Kept by key, so a request for one quantization leaves the controls of the others alone.
  const [requested, setRequested] = useState<Record<string, 'start' | 'cancel' | undefined>>({});
  const [errors, setErrors] = useState<Record<string, string | undefined>>({});
  // Never rejects: a failure of the request ends up in `errors`, so callers may drop the promise.
  // The updates build on the latest state because runs for different keys can overlap.
  const run = async (key: string, kind: 'start' | 'cancel', request: () => Promise<unknown>) => {
    setErrors((all) => ({ ...all, [key]: undefined }));
    setRequested((all) => ({ ...all, [key]: kind }));
    try {
      await request();
    } catch (error) {
      setErrors((all) => ({ ...all, [key]: messageOf(error) }));
    }
    setRequested((all) => ({ ...all, [key]: undefined }));
  };
  return { requested, errors, run };
}

const sizeOf = (quantization: CatalogQuantization) => formatGigabytes(quantizationTotalBytes(quantization));

const QuantizationLabel = ({ quantization }: { quantization: CatalogQuantization }) => (
  <span className="flex min-w-0 items-center gap-2">
    <span className="truncate">{quantization.method}</span>
    <Badge variant="outline" className="h-4.5 px-1.5 font-normal tabular-nums">
      {sizeOf(quantization)}
    </Badge>
  </span>
);

/** Chooses a form of the model, and adds it. A download lives in its record: this only shows it. */
export function ModelDownloadSection(props: ModelDownloadSectionProps) {
  const { source, defaultSource, model, initialQuantizationId, hardware, downloads, addedModels } = props;
  const { onStart, onCancel, onDelete } = props;
  const noteId = useId();
  // Wraps whichever control is current. It can be focused from code but is no tab stop, and
  // catches the keyboard focus that would be lost when the pressed button is removed.
  const actions = useRef<HTMLDivElement>(null);
  const requests = useRequests();
  const { requested, errors } = requests;
  const run: typeof requests.run = (...request) => {
    // The button goes, and the next one takes its place.
    actions.current?.focus();
    return requests.run(...request);
  };
  // Read at mount only; a new link gets through because the pane gives this section a new key.
  const [chosenId, setChosenId] = useState(initialQuantizationId);
  const { quantizations } = model;
  const recommended = hardware && estimateModelFit(model, hardware)?.quantization;
  // The choice wins, then the best fit for the machine, then the first listed. A link to 'q8' on a
  // model that offers only 'q4' thus falls through to 'q4'. With nothing chosen, the shown entry
  // may change once the hardware is known.
  const shown = quantizations.find(({ id }) => id === chosenId) ?? recommended ?? quantizations[0];
  // Judged on a copy with the shown quantization alone; given the full list, the estimate could
  // speak for a different one.
  const compatibility = hardware && shown ? estimateModelFit({ ...model, quantizations: [shown] }, hardware) : null;
  // `compatibility` is null as well when the hardware or the quantization is missing, so both are
  // checked before anything is called too large.
  const doesNotFit = hardware !== undefined && shown !== undefined && compatibility === null;

  // The default catalog is left unnamed: with 'first' as default, a model from 'first' sends no
  // `source`, and one from 'second' sends it.
  const request: DownloadRequest = {
    ...(source !== undefined && source !== defaultSource && { source }),
    modelId: model.id,
    quantizationId: shown?.id ?? '',
  };
  // Requests and records may both omit the default source, so the same `defaultSource` goes into
  // each key to make them comparable.
  const key = catalogArtifactKey(request, defaultSource);
  const record = downloads.find((download) => catalogArtifactKey(download, defaultSource) === key);
  const added = addedModels.get(key);
  const error = errors[key] ?? record?.error;

  // The first state that applies wins: added, then under way, then the button to add or retry. An
  // added model thus hides a leftover record of its download.
  const action = () => {
    if (added) {
      return (
        <span className="flex items-center gap-1 text-muted-foreground">
          <Check />
          Added
          {added.managedFile && (
            <TipButton aria-label={`Delete downloaded file for ${added.name}`} onClick={() => onDelete(added)}>
              <Trash2 />
            </TipButton>
          )}
        </span>
      );
    }
    // Bridges the time from the click until the record says 'downloading'. While it lasts, 0% is
    // shown whatever an older record holds, and cancelling is blocked.
    const isStarting = requested[key] === 'start' && record?.status !== 'downloading';
    const isCancelling = requested[key] === 'cancel' || record?.status === 'cancelling';
    if (isStarting || isCancelling || record?.status === 'downloading') {
      const percentage = isStarting ? 0 : (record?.percentage ?? 0);
      return (
        <span className="flex items-center gap-1">
          <span role="status" className="flex items-center gap-1.5 text-muted-foreground">
            <Spinner />
            Downloading <span className="inline-block w-[4ch] text-right tabular-nums">{percentage}%</span>
          </span>
          <TipButton
            aria-label={isCancelling ? 'Cancelling download' : `Cancel download at ${percentage}%`}
            disabled={isStarting || isCancelling}
            onClick={() => void run(key, 'cancel', () => onCancel(request))}
          >
            {isCancelling ? <Spinner /> : <X />}
          </TipButton>
        </span>
      );
    }
    // A record can have failed without giving a message, so its status counts too.
    const hasFailed = error !== undefined || record?.status === 'failed';
    return (
      <Button
        disabled={!shown || doesNotFit}
        aria-describedby={doesNotFit ? noteId : undefined}
        onClick={() => void run(key, 'start', () => onStart(request))}
      >
        {hasFailed ? <RotateCw data-icon="inline-start" /> : <Plus data-icon="inline-start" />}
        {hasFailed ? 'Try again' : 'Add model'}
      </Button>
    );
  };

  return (
    <fieldset className="grid min-w-0 grid-cols-1 gap-3">
      <legend className="mb-1 font-medium">Add to model server</legend>
      <p className="leading-snug text-muted-foreground">
        Choose a quantization to add this model to your local server.
      </p>
      <div className="flex items-center gap-2">
        <Select
          value={shown?.id ?? null}
          disabled={quantizations.length === 0}
          onValueChange={(id) => setChosenId(id ?? undefined)}
        >
          <SelectTrigger aria-label="Quantization" aria-invalid={error !== undefined} className="min-w-0 flex-1">
            <SelectValue>
              {() => (shown ? <QuantizationLabel quantization={shown} /> : 'No quantizations available')}
            </SelectValue>
          </SelectTrigger>
          <SelectContent>
            {quantizations.map((quantization) => (
              <SelectItem
                key={quantization.id}
                value={quantization.id}
                aria-label={`${quantization.method}, ${sizeOf(quantization)}`}
              >
                <QuantizationLabel quantization={quantization} />
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
        <div ref={actions} tabIndex={-1} className="flex-none outline-hidden">
          {action()}
        </div>
      </div>
      {doesNotFit && (
        <p id={noteId} className="leading-snug text-muted-foreground">
          This quantization needs more memory than this machine can safely use.
        </p>
      )}
      <FieldError>{error}</FieldError>
      <div className="flex items-start justify-between gap-4">
        <span className="text-xs leading-5 text-muted-foreground">Estimated performance</span>
        <ModelPerformanceCell
          compatibility={compatibility}
          hasHardware={hardware !== undefined}
          hasQuantizations={shown !== undefined}
        />
      </div>
    </fieldset>
  );
}
