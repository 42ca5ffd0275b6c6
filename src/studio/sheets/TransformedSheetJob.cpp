#include "studio/sheets/TransformedSheetJob.h"

void buildTransformedSheetJob (std::vector<TransformedSheetJob>& jobs, int index)
{
    auto& job = jobs[(size_t) index];

    try
    {
        job.result = job.design.buildSheet();
    }
    catch (...)
    {
        job.result = {};
        job.result.error = "Unable to build the sheet.";
    }
}
