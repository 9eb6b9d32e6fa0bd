import type { TeamTO, UserTO } from '../../records/records';

/** A job that the company offers to its own people. */
export interface JobOpportunityTO {
  id: number;
  title?: string;
  team?: Pick<TeamTO, 'id' | 'name'> | null;
  location?: string;
  salary?: string;
  createdOn?: string | number;
  /** Rich text. */
  description?: string;
  /** People can apply. */
  publicJobOpportunity?: boolean;
  /** The signed-in user has. */
  userApplied?: boolean;
  /** For managers only. */
  usersApplied?: JobOpportunityApplicantTO[];
}

export interface JobOpportunityApplicantTO {
  user?: UserTO;
  name?: string;
  photoS3?: string;
  team?: string;
}

export interface JobOpportunityCreateTO {
  title: string;
  salary: string;
  description: string;
  location: string;
  /** An empty list where no team offers the job. */
  teamId: number | [];
}
