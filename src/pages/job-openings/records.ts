import type { TeamTO, UserTO } from '../../records/records';

/** A job that the company offers to its employees. */
export interface JobOpportunityTO {
  id: number;
  title?: string;
  team?: Pick<TeamTO, 'id' | 'name'> | null;
  location?: string;
  salary?: string;
  createdOn?: string | number;
  /** Rich text. */
  description?: string;
  /** True while employees can apply for the job. */
  publicJobOpportunity?: boolean;
  /** True if the signed-in user has applied for the job. */
  userApplied?: boolean;
  /** The applicants. Only managers receive them. */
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
  /** The server expects an empty list if the job belongs to no team. */
  teamId: number | [];
}
