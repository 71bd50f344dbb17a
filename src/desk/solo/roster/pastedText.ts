import { tabTexts } from '../../../platform/pageStorage';

const keyOf = (eventId: string) => `kvt_pasted_list:${eventId}`;

/** The list that was pasted for this event and isn't added yet: a look at another tab takes its dialog down. */
export const readPastedText = (eventId: string) => tabTexts.get(keyOf(eventId)) ?? '';
export const keepPastedText = (eventId: string, text: string) => tabTexts.set(keyOf(eventId), text || null);
