/*
 * Turns the record of the open event into a JSON file and hands it over to be saved. The record
 * and the device id come from two source functions held in module state, which
 * setBackupRecordSource must fill first; each download asks them anew. From there the record is
 * built into a backup, named and saved, and the outcome is reported as a word, which
 * exportEventBackup turns into an alert unless it is 'saved'.
 */
import { BUILD_ID } from '../../../config';
import { isInApp } from '../../../platform/isInApp';
import { saveFile } from '../../../platform/saveFile';
import type { EventHeader } from '../../../engine/model/event';
import type { Op } from '../../../engine/ops/op';
import type { LocalEventRecord } from './eventRecord';

export const BACKUP_KIND = 'korvanta-event-backup';

/** The whole log of an event as a file: nothing that was entered at this desk is lost with the laptop. */
export type EventBackup = {
  kind: typeof BACKUP_KIND;
  v: 1;
  savedAt: string;
  build: string | null;
  deviceId: string | null;
  tournamentId: string;
  name: string;
  opCount: number;
  tip: number;
  cursor?: number;
  deletedAt?: string;
  base: EventHeader;
  ops: Op[];
};

type BackupOptions = { now?: number; build?: string | null; deviceId?: string | null };

/**
 * The tip is the highest finite lamport: 3, 7 and NaN give 7, and no ops give 0. A single NaN let
 * through would make Math.max return NaN. The base and ops are shared with the record, not copied.
 */
export function buildEventBackup(record: LocalEventRecord, options: BackupOptions = {}): EventBackup {
  const { now = Date.now(), build = null, deviceId = null } = options;
  const { base, ops, cursor, deletedAt } = record;
  return {
    kind: BACKUP_KIND,
    v: 1,
    savedAt: new Date(now).toISOString(),
    build,
    deviceId,
    tournamentId: base.id,
    name: base.name,
    opCount: ops.length,
    tip: ops.reduce((tip, op) => Math.max(tip, Number.isFinite(op.lamport) ? op.lamport : 0), 0),
    ...(cursor !== undefined && { cursor }),
    ...(deletedAt !== undefined && { deletedAt }),
    base,
    ops,
  };
}

export function backupFileName(eventName: string, now: number): string {
  // "Café Cup_2!" becomes "cafe-cup-2": NFKD splits the accent off so that the next step drops it
  // alone. A name wholly in a non-Latin script ends up empty, and the file is then called "event".
  const slug = eventName
    .normalize('NFKD')
    .replace(/[^\w\s-]/g, '')
    .trim()
    .replace(/[\s_]+/g, '-')
    .replace(/-+/g, '-')
    .toLowerCase()
    .slice(0, 40);
  // The file name carries local time, while savedAt inside the file is UTC, so the two can differ
  // by hours.
  const at = new Date(now);
  const two = (value: number) => String(value).padStart(2, '0');
  const date = `${at.getFullYear()}${two(at.getMonth() + 1)}${two(at.getDate())}`;
  const time = `${two(at.getHours())}${two(at.getMinutes())}${two(at.getSeconds())}`;
  return `korvanta-backup-${slug || 'event'}-${date}-${time}.json`;
}

let recordSource: (() => LocalEventRecord | null) | null = null;
let deviceIdSource: (() => string) | null = null;

/** The desk tells which event is open, so that every screen can offer the backup. */
export function setBackupRecordSource(source: typeof recordSource, deviceId: typeof deviceIdSource = null) {
  // Both sources are replaced together: a call without the second argument also drops an earlier
  // device id source.
  recordSource = source;
  deviceIdSource = deviceId;
}

export function downloadEventBackup({ inApp = isInApp } = {}): 'saved' | 'empty' | 'failed' {
  // The app's web view saves no downloads.
  if (inApp) return 'failed';
  // The sources run inside the try as well, so one that throws ends as 'failed' and not as an
  // exception in the screen.
  try {
    const record = recordSource?.();
    if (!record) return 'empty';
    // One reading of the clock serves both savedAt and the file name, so they mean the same
    // instant.
    const now = Date.now();
    const backup = buildEventBackup(record, { now, build: BUILD_ID || null, deviceId: deviceIdSource?.() ?? null });
    saveFile(new Blob([JSON.stringify(backup)], { type: 'application/json' }), backupFileName(record.base.name, now));
    return 'saved';
  } catch (error) {
    console.warn('[backup] could not save the event backup:', error);
    return 'failed';
  }
}

const BACKUP_TEXTS = {
  empty: 'Open the event first — the backup is the event that is open on this laptop.',
  failed: 'This page could not save the backup file. Use Chrome on the laptop (not the Korvanta app).',
};

/** Saves the backup and says so when that did not work. */
export function exportEventBackup() {
  const outcome = downloadEventBackup();
  if (outcome !== 'saved') window.alert(BACKUP_TEXTS[outcome]);
}
