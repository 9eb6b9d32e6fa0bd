import { inject, Service } from '@angular/core';
import { Api, path } from '../../services/server/api';

type AuditAction = 'ADICIONAR' | 'REMOVER';

/** Reports check-ins to the server's audit log. Errors of these calls are ignored. */
@Service()
export class MeetingAuditService {
  private readonly api = inject(Api);

  /** Reports the check-in of a guest who has a seat at a session, or that staff have cancelled it. */
  insertMeetingAppointmentConferenceAudit(appointmentId: number, action: AuditAction): void {
    this.sendAuditEntry(path`/meeting/audit/conference/${appointmentId}/${action}`);
  }

  /** Reports the check-in of a guest who has no seat at the session. */
  insertMeetingAppointmentConferenceFreeAudit(conferenceId: number, userId: number): void {
    this.sendAuditEntry(path`/meeting/audit/freeConference/${conferenceId}/${userId}/ADICIONAR`);
  }

  /** Reports the check-in of a guest who has an appointment with a sponsor, or that staff have cancelled it. */
  insertMeetingAppointmentSponsorAudit(sponsorId: number, inviteeId: number, action: AuditAction): void {
    this.sendAuditEntry(path`/meeting/audit/sponsor/${sponsorId}/${inviteeId}/${action}`);
  }

  /** Reports the check-in of a guest who visits a sponsor without an appointment. */
  insertMeetingAppointmentSponsorFreeAudit(appointmentId: number, userId: number): void {
    this.sendAuditEntry(path`/meeting/audit/freeSponsor/${appointmentId}/${userId}/ADICIONAR`);
  }

  private sendAuditEntry(call: string): void {
    this.api.withoutRefresh.send('PUT', call).subscribe({ error: () => undefined });
  }
}
