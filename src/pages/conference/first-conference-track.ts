import { map, type Observable, of, switchMap } from 'rxjs';
import { type Api, path } from '../../services/server/api';
import type { MeetingTO } from './records';

/**
 * Loads the first track of the first conference. The app displays only the programme and the sponsors of this track.
 * Emits undefined if there is no conference.
 */
export const loadFirstConferenceTrack = (api: Api): Observable<MeetingTO | undefined> =>
  api.getList<{ id: number }>('/meeting/master/list').pipe(
    switchMap((masters) => {
      const master = masters.at(0);
      return master ? api.getList<MeetingTO>(path`/meeting/${master.id}/list`) : of([]);
    }),
    map((meetings) => meetings.at(0)),
  );
