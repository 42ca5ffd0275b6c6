#include "studio/sheets/TransformedSheetJob.h"

#include "framework/core/Attempt.h"

void buildTransformedSheetJob (std::vector<TransformedSheetJob>& jobs, int index)
{
    auto& job = jobs[(size_t) index];

    if (! attempt ("A moved sheet was not built",
                   [&] { job.result = job.design.buildChangedSheet (job.result.pieces == 1); }))
    {
        job.result = {};
        job.result.error = "Unable to build the sheet.";
    }
}
